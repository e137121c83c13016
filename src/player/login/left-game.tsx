import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { wayBack as FindWayBack, WayBack } from '#model/places/code-login.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { stateKey } from '#platform/client/state.ts';
import { activeTeam } from '#ui/client-state.ts';
import { goTo } from '#ui/navigation.ts';
import { Card } from '../ui/card.tsx';

const findWayBack = remote<typeof FindWayBack>('wayBack');

/** Whether the game that this phone has left is archived. Set while nobody is signed in; goes with the next login. */
const hasLeftArchived = stateKey<boolean>('hasLeftArchived', { keep: 'login' });

export function leaveArchivedGame(): void {
  goTo('logout');
  clientState.set(hasLeftArchived, true);
}

/** How players come back whose login ended by itself; nothing until that is known. */
export function useWayBack(): WayBack | undefined {
  const isSignedIn = !!pageClient().userId;
  // A sign-out forgets the team, so a team that is still known was not signed out.
  const teamId = isSignedIn ? undefined : clientState.get(activeTeam);
  const [way, setWay] = useState<WayBack>();
  useEffect(() => {
    if (!teamId) return setWay(undefined);
    findWayBack(teamId)
      .catch(() => 'access code' as const)
      .then(setWay);
  }, [teamId]);
  if (isSignedIn) return undefined;
  return clientState.get(hasLeftArchived) ? 'none' : way;
}

/** Tells players that nothing has gone wrong: the game is over, or its code leads back to the team. */
export const LeftGame = observer(({ wayBack }: { wayBack: WayBack | undefined }) =>
  wayBack ? <Card>{i18n.__(wayBack === 'none' ? 'login_game_over' : 'login_ended')}</Card> : null,
);
