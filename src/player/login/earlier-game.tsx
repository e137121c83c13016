import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { getLobbyLocationData as GetLobbyLocationData } from '#model/places/code-login.ts';
import { today } from '#model/places/game-day.ts';
import type { Group } from '#model/places/groups.ts';
import { type Team, Teams } from '#model/play/teams.ts';
import { published } from '#model/published.ts';
import { clientState } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { remote } from '#platform/client/remote.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { activeTeam } from '#ui/client-state.ts';
import { ownGroup } from '#ui/current-theme.ts';
import { goOn } from '#ui/login-redirect.ts';
import { Button } from '../ui/button.tsx';
import { Card } from '../ui/card.tsx';
import { useLeavingGroup } from '../ui/leaving.tsx';
import { Loader } from '../ui/loader.tsx';

const getLobbyLocationData = remote<typeof GetLobbyLocationData>('getLobbyLocationData');

interface EarlierGameProps {
  /** Visitors of this edition may start games of their own. */
  isForVisitors: boolean;
  /** The phone has left its game for a new one. */
  onNew(): void;
}

const Choice = observer(({ group, onNew }: { group: Group; onNew: EarlierGameProps['onNew'] }) => {
  const { logOut, choice } = useLeavingGroup(group);
  return (
    <div className="loginForm">
      <Card>{`${fixed.gameCode}: ${group.groupName}`}</Card>
      <Button onClick={() => goOn('new')}>{i18n.__('login_continue')}</Button>
      <Button kind="secondary" onClick={async () => (await logOut()) && onNew()}>
        {i18n.__('login_lobby_create')}
      </Button>
      {choice}
    </div>
  );
});

/** Whether a game has ended, or its day is over: not in the middle of play, as a day ends at any hour somewhere. */
const isGameOver = ({ groupGameDate }: Group, { placesAtEnd, created = 0 }: Partial<Team> = {}): boolean =>
  !!placesAtEnd || (groupGameDate < today() && serverNow() - created > dayMs / 2);

/** Visitors who come back when their game is over may want another one. All others go on in theirs at once. */
export default observer(function EarlierGame({ isForVisitors, onNew }: EarlierGameProps) {
  const teamId = clientState.get(activeTeam);
  const isReady = useSubscriptions([published.Groups(), published.Teams({ teamOrGroup: teamId })]);
  const group = ownGroup();
  const isOver = !!group && isGameOver(group, Teams.live.findOne(teamId));
  const [isOffered, setOffered] = useState<boolean>();
  const mayChoose = isReady && isOver && isForVisitors;
  useEffect(() => {
    if (mayChoose) {
      getLobbyLocationData().then(
        offered => setOffered(offered.length > 0),
        () => setOffered(false),
      );
    }
  }, [mayChoose]);
  const goesOn = isReady && (!mayChoose || isOffered === false);
  useEffect(() => {
    if (goesOn) goOn('new');
  }, [goesOn]);
  return mayChoose && isOffered ? <Choice group={group} onNew={onNew} /> : <Loader />;
});
