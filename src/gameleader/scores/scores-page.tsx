/*
 * Shows the values of the whole game, the ranking of its teams and, on request, the details of one
 * team. The selected id drives both the detail card and the highlighted row in the ranking. The
 * ranking starts with a limited number of places, and the footer button lifts that limit. Teams
 * come from the console, while this page subscribes to the extra fields it needs and shows a
 * loading sign until they are ready.
 */
import { published, type TeamDetail } from '#model/published.ts';
import './scores-page.css';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { byPlace } from '#model/content/by-place.ts';
import { rankingOf } from '#model/play/ranking.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { anyText } from '#ui/own-text.ts';
import { iconOf } from '#ui/property-icons.ts';
import { useConsole } from '../console.ts';
import { PageBody } from '../ui/page-body.tsx';
import { PageLoading } from '../ui/page-loading.tsx';
import { GameleaderTeamSelect } from '../ui/team-select.tsx';
import { YesNo } from '../ui/yes-no.tsx';
import { Highscores } from './highscores.tsx';
import { TeamDetails } from './team-details.tsx';

/**
 * Counts places, not rows: with a tie at place 10, more than ten teams show.
 */
const firstPlaces = 10;
const teamFields: TeamDetail[] = ['properties', 'fields', 'teamPIN', 'teamAccessCode'];

/** The values that all teams share. */
const GroupValues = observer(() => {
  const { game } = useConsole().group;
  // The filter makes a new array, so the sort below, which works in place, leaves the game's own
  // list in its order.
  const shared = game.properties.filter(({ propertyAppliesTo }) => propertyAppliesTo === 'game');
  if (!shared.length) return null;
  return (
    <ul className="group-values">
      {shared.sort(byPlace).map(property => {
        const url = iconOf(property);
        const { _id, propertyName, propertyType, value } = property;
        return (
          <li key={_id}>
            {url && <img src={url} alt="" />}
            <span>
              {anyText(propertyName)}{' '}
              <strong>{propertyType === 'boolean' ? <YesNo value={value === true} /> : String(value ?? '')}</strong>
            </span>
          </li>
        );
      })}
    </ul>
  );
});

/** The ranking of the teams; and one team in detail. */
export default observer(function GameleaderScores() {
  const { group, groupId, teams, theme } = useConsole();
  // The value 'all' stands for no single team; it matches no team id, so no detail card opens and
  // no row is marked.
  const [selectedTeamId, setSelectedTeamId] = useState('all');
  // Undefined means no limit, and it also hides the footer.
  const [maxCount, setMaxCount] = useState<number | undefined>(firstPlaces);
  const isReady = useSubscriptions([published.Teams({ teamOrGroup: groupId, fields: teamFields })]);
  // If the selected team vanishes from the list, this is undefined: the card closes and the select
  // falls back to 'all'.
  const team = teams.find(({ _id }) => _id === selectedTeamId);
  return (
    <PageBody>
      <GameleaderTeamSelect
        theme={theme}
        teams={teams}
        selected={team ? selectedTeamId : 'all'}
        changeHandler={({ currentTarget }) => setSelectedTeamId(currentTarget.value)}
      />
      {team && <TeamDetails key={team._id} team={team} />}
      <GroupValues />
      <Highscores
        list={rankingOf(group.game, teams, { all: true, allValues: true })}
        theme={theme}
        maxCount={maxCount}
        forceTeam={selectedTeamId}
        showPlayerCount
      />
      {maxCount !== undefined && teams.length > maxCount && (
        <p className="scores-footer">
          {i18n.__('gameleader_scores_footer_text', { count: maxCount })}
          {'\u00a0'}
          <button type="button" onClick={() => setMaxCount(undefined)}>
            {i18n.__('gameleader_scores_footer_link_text')}
          </button>
          {i18n.__('gameleader_scores_footer_link_context')}
        </p>
      )}
      {!isReady && <PageLoading />}
    </PageBody>
  );
});
