import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { applyStroke } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { LiveLogItems } from '#model/play/live-log.ts';
import { published } from '#model/published.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { Loading } from '#ui/loading.tsx';
import { useConsole } from '../console.ts';
import { GameleaderTeamSelect } from '../ui/team-select.tsx';
import { LiveLog } from './live-log.tsx';

/** Teams that can be followed at once. */
const mostTeamsAtOnce = 15;

const LiveLogContainer = observer(({ selectedTeam }: { selectedTeam: string }) => {
  const { groupId, theme } = useConsole();
  const isReady = useSubscriptions([published.LiveLogItems({ groupId, teamId: selectedTeam })]);
  if (!isReady) {
    return <Loading size="small" color={applyStroke(theme.buttonSecondary)} caption={i18n.__('loading')} />;
  }
  return (
    <LiveLog
      livelogitems={LiveLogItems.live.find({}, { sort: { createdAt: -1, chainIndex: -1 } })}
      selectedTeam={selectedTeam}
    />
  );
});

/** The page that follows the game of one team, or of all while there are few. */
export default observer(function GameleaderLiveLog() {
  const { teams } = useConsole();
  const [chosen, setChosen] = useState<string>();
  const selectedTeam = chosen ?? teams[0]?._id;
  return (
    <>
      <div className="log-team">
        <GameleaderTeamSelect
          theme={{ background: 'white' }}
          teams={teams}
          // Whoever follows all of them goes on when one more joins.
          hideAllOption={teams.length > mostTeamsAtOnce && chosen !== 'all'}
          selected={selectedTeam}
          changeHandler={({ currentTarget }) => setChosen(currentTarget.value)}
        />
      </div>
      {selectedTeam && <LiveLogContainer selectedTeam={selectedTeam} />}
    </>
  );
});
