import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { isGameOver as IsGameOver } from '#model/places/code-login.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { stateKey } from '#platform/client/state.ts';
import { activeTeam } from '#ui/client-state.ts';
import { goTo } from '#ui/navigation.ts';
import { Card } from '../ui/card.tsx';

const isGameOver = remote<typeof IsGameOver>('isGameOver');

/** Whether the game that this phone has left is archived. Set while nobody is signed in; goes with the next login. */
const hasLeftArchived = stateKey<boolean>('hasLeftArchived', { keep: 'login' });

export function leaveArchivedGame(): void {
  goTo('logout');
  clientState.set(hasLeftArchived, true);
}

/** Whether the game of a phone whose login ended by itself is over or goes on; nothing until that is known. */
export function useLeftGame(): 'over' | 'goes on' | undefined {
  const isSignedIn = !!pageClient().userId;
  // A sign-out forgets the team, so a team that is still known was not signed out.
  const teamId = isSignedIn ? undefined : clientState.get(activeTeam);
  const [isOver, setOver] = useState<boolean>();
  useEffect(() => {
    if (!teamId) return setOver(undefined);
    isGameOver(teamId)
      .catch(() => false)
      .then(setOver);
  }, [teamId]);
  if (isSignedIn) return undefined;
  if (isOver || clientState.get(hasLeftArchived)) return 'over';
  return isOver === false ? 'goes on' : undefined;
}

/** Tells players that nothing has gone wrong: the game is over, or its code leads back to the team. */
export const LeftGame = observer(({ which }: { which: ReturnType<typeof useLeftGame> }) =>
  which ? <Card>{i18n.__(which === 'over' ? 'login_game_over' : 'login_ended')}</Card> : null,
);
