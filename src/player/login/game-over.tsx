import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { activeTeam } from '#ui/client-state.ts';
import { goTo } from '#ui/navigation.ts';
import { Card } from '../ui/card.tsx';

/** The game that this phone has left was archived. It is set when nobody is signed in, and goes with the next login. */
const hasLeftArchived = stateKey<boolean>('hasLeftArchived', { keep: 'login' });

export function leaveArchivedGame(): void {
  goTo('logout');
  clientState.set(hasLeftArchived, true);
}

/** What players read at the door whose login ended without them: their game is over. Nothing has gone wrong. */
export const GameOver = observer(() => {
  // Whoever signs out forgets the team.
  const isOver = !pageClient().userId && (clientState.get(hasLeftArchived) || clientState.get(activeTeam));
  return isOver && <Card>{i18n.__('login_game_over')}</Card>;
});
