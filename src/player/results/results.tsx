/*
 * Draws the results page of a finished game from one set of fetched results, without reading live
 * records for teams or scores. The team in the address, the chosen language and the game's own
 * settings together decide which parts appear. The language is kept here and passed along to the
 * texts, and the theme goes both directly into styles and through a context to the cards and
 * buttons below. The ranking and the photos each have their own setting, which can hide them, show
 * them for the own team, or offer those of all teams.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { openableAddress } from '#core/addresses.ts';
import { isForAll } from '#core/end-email-text.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { inlineMarkup, parseMarkdown } from '#core/inline-marks.ts';
import { translatePrioritized } from '#core/languages.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { ownDayOf, removalDay, writeGameDay } from '#model/places/game-day.ts';
import type { PublicResults } from '#model/played/public-results.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { OwnRanking } from '../scores/own-ranking.tsx';
import { RankingList } from '../scores/ranking-list.tsx';
import { Button } from '../ui/button.tsx';
import { Card } from '../ui/card.tsx';
import { LanguagePicker } from '../ui/language-picker.tsx';
import { Select } from '../ui/select.tsx';
import { openServerPage } from '../ui/server-page.ts';
import { ThemeContext } from '../ui/theme.ts';
import { ResultsGallery } from './results-gallery.tsx';

/** A day as "07 Jun 2024". */
const longDay = (day: number) => new Date(day * 1000).toUTCString().slice(5, 16);

/** A text with its first letter large, for a heading. */
function heading(key: TextKey, language: string | undefined): string {
  // Without a language given, the lookup is left to the language that i18n has at that moment.
  const text = i18n.__(key, {}, language);
  // An empty text stays empty, since charAt and slice both give an empty string for it.
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** The team for which the page is: the only one of a game needs no name in the address. */
export const teamOf = ({ teams }: PublicResults, teamId: string | undefined) =>
  teams.length === 1 ? teams[0] : teams.find(({ _id }) => _id === teamId);

interface ResultsProps {
  results: PublicResults;
  /** The team that the page's address names. */
  teamId: string | undefined;
}

/** The scores, photos and videos of a game, as far as its author shows them. */
export const Results = observer(({ results, teamId }: ResultsProps) => {
  // The icons travel with the results and are handed on to both rankings, which then use them in
  // place of those in the database.
  const { group, teams, ranking, uploads, theme, icons, logoUrl } = results;
  // Undefined until the reader picks a language. The choice stays in this component, so a text
  // that should follow it must be given the language explicitly.
  const [chosen, setLanguage] = useState<string>();
  // The team of an old link may be gone.
  const [shownTeam, setShownTeam] = useState(teams.find(({ _id }) => _id === teamId)?._id ?? 'all');
  // The reader's choice goes before the language of the interface, which was set from the group
  // and team before this page appeared.
  const language = chosen ?? i18n.getLanguage();
  // The style functions and the context expect one flat object, so the id of the theme is put
  // together with its new look. Results without a theme leave this undefined.
  const look = theme && { _id: theme._id, ...theme.newTheme };
  const settings = group.game.genericProperties;
  const { gameTypeSendScores: scores, gameTypeSendPhotos: photos } = settings;
  // Gives undefined when the author wrote nothing in this language. The game's name then falls
  // back on translatePrioritized; the link and its text have no such fallback.
  const textOf = (texts: Record<string, string> | undefined) => texts?.[language ?? ''];
  // This can differ from shownTeam: a game with a single team finds it without an id in the
  // address, while the photo filter then starts at 'all'. Choosing another team for the photos
  // does not change whose scores and name are shown.
  const team = teamOf(results, teamId);
  // The whole ranking hangs on this line too: with no line for the team, or one without
  // properties, the section with scores is left out, even if the game shows the scores of all
  // teams.
  const ownScore = ranking.find(line => line.teamId === team?._id);
  // The button in the first card needs both this address and its text in the current language; if
  // either is lacking, it is left out.
  const link = openableAddress(textOf(settings.gameTypeSendScoresLink));
  const linkText = textOf(settings.gameTypeSendScoresLinkText);
  // With uploads of teams a, b and a, choosing a leaves two and 'all' leaves three. The gallery
  // below has the chosen team as its key, so a change of team starts it afresh, without a photo
  // still enlarged from the team before.
  const shown = uploads.filter(upload => shownTeam === 'all' || upload.teamId === shownTeam);
  const headline = themeProvider.assignmentHeader(look);
  // Dates reach longDay in seconds and are written in UTC, so the reader's time zone does not
  // shift the day: 1717718400 becomes "07 Jun 2024". The day of the team's last play is preferred,
  // with the group's game date for a team that has none.
  return (
    <ThemeContext value={look}>
      <div className="results" style={themeProvider.background(look)}>
        <main>
          <LanguagePicker languages={group.groupLanguages} selected={[language ?? '']} onChange={setLanguage} />
          <Card>
            {logoUrl && (
              <div className="resultsLogo" style={themeProvider.logoBox(look)}>
                <img src={logoUrl} alt="" />
              </div>
            )}
            <h1 style={headline}>{textOf(group.game.gameName) || translatePrioritized(group.game.gameName)}</h1>
            <p>{group.groupName}</p>
            {team && (
              <p>
                {team.teamName} / {longDay(team.lastPlay ? ownDayOf(team.lastPlay) : group.groupGameDate)}
              </p>
            )}
            {link && linkText && (
              <Button onClick={() => phone.openOutside(link)}>
                <span>{parseMarkdown(linkText)}</span>
              </Button>
            )}
          </Card>
          {group.archived && (
            <Card>
              {inlineMarkup(
                i18n.markup(
                  'download_archived',
                  {
                    groupName: group.groupName,
                    removeDate: writeGameDay(removalDay(group.groupGameDate, results.lastPlay)),
                  },
                  language,
                ),
              )}
            </Card>
          )}
          {scores !== 'none' && !!ownScore?.properties.length && (
            <section>
              <h2 style={themeProvider.heading(look)}>{heading('email_what_scores', language)}</h2>
              <OwnRanking teamScore={ownScore} passedIcons={icons} />
              {isForAll(scores) && (
                <RankingList highscoreList={ranking} ownTeamId={ownScore.teamId} passedIcons={icons} />
              )}
            </section>
          )}
          {photos !== 'none' && (
            <Card>
              <h2 style={headline}>{heading('email_what_photos', language)}</h2>
              {isForAll(photos) && (
                <Select
                  label={i18n.__('player_highscores_team_caption', {}, language)}
                  value={shownTeam}
                  options={[
                    { value: 'all', label: fixed.allTeams },
                    ...teams.map(({ _id, teamName }) => ({ value: _id, label: teamName })),
                  ]}
                  onChange={setShownTeam}
                />
              )}
              {shown.length ? (
                <ResultsGallery key={shownTeam} uploads={shown} />
              ) : (
                <p>{i18n.__('download_no_photos_found', {}, language)}</p>
              )}
            </Card>
          )}
          <footer>
            <button type="button" onClick={() => openServerPage('privacy')}>
              {fixed.privacyPolicy}
            </button>
            {'\u00a0|\u00a0'}
            <button type="button" onClick={() => openServerPage('cookies')}>
              {fixed.cookies}
            </button>
          </footer>
        </main>
      </div>
    </ThemeContext>
  );
});
