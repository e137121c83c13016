import { observer } from 'mobx-react-lite';
import { HighScoreHelpers } from '#model/play/ranking.ts';
import { published } from '#model/published.ts';
import { clientState } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { activeTeam } from '#ui/client-state.ts';
import { Loader } from '../ui/loader.tsx';
import { Page } from '../ui/page.tsx';
import { OwnRanking } from './own-ranking.tsx';
import { RankingList } from './ranking-list.tsx';

/** Where the teams of the group stand now. */
export default observer(function RankingPage() {
  const isReady = useSubscriptions([published.TeamsList({ which: false })]);
  if (!isReady) return <Loader />;
  const ranking = HighScoreHelpers.prepareData();
  const ownScore = ranking.find(({ teamId }) => teamId === clientState.get(activeTeam));
  return (
    <Page title="Ranking">
      <OwnRanking teamScore={ownScore} />
      <RankingList highscoreList={ranking} ownTeamId={ownScore?.teamId} />
    </Page>
  );
});
