import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { clientState, pageRouter } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { activeTeam } from '#ui/client-state.ts';
import { seesRanking } from '../play/open-things.ts';
import { usePlay } from '../play/play.ts';
import { Loader } from '../ui/loader.tsx';
import { Page } from '../ui/page.tsx';
import { rankingOfGroup, scoresOfTeams } from './group-ranking.ts';
import { OwnRanking } from './own-ranking.tsx';
import { RankingList } from './ranking-list.tsx';

/** The page with the group's present ranking. It closes when the game hides that, as before the last round. */
export default observer(function RankingPage() {
  const { group, team } = usePlay();
  const isShown = seesRanking(team, group);
  const { _id } = group;
  useEffect(() => {
    // The way back leads past this page: it would close again, and nobody got any further.
    if (!isShown) pageRouter().replace('play.home_new', { _id });
  }, [isShown, _id]);
  const isReady = useSubscriptions(isShown ? [scoresOfTeams] : []);
  if (!isShown || !isReady) return <Loader />;
  const ranking = rankingOfGroup(group);
  const ownScore = ranking.find(({ teamId }) => teamId === clientState.get(activeTeam));
  return (
    <Page title={fixed.ranking}>
      <OwnRanking teamScore={ownScore} />
      <RankingList highscoreList={ranking} ownTeamId={ownScore?.teamId} />
    </Page>
  );
});
