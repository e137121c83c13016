/*
 * Lets a player pick an existing team, in one of two forms that depend on how many teams there
 * are. A short list shows sorted buttons, and a tap on one calls `setTeam` at once. A long one
 * gives way to a search field, where choosing only marks a team and a second button confirms it
 * through the same callback.
 */
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { Team } from '#model/play/teams.ts';
import { Icon } from '#ui/icon.tsx';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import { Button } from '../ui/button.tsx';
import { SearchSelect } from '../ui/search-select.tsx';
import { useTheme } from '../ui/theme.ts';
import { useWording } from '../ui/wording.ts';

/** Teams from which on a field to search in takes the place of the list. */
const tooManyToList = 11;

/**
 * Compares lower-case names, so 'alpha' comes before 'Beta', which a plain comparison would put
 * first because capitals have lower codes. Names that differ only in case give 0 and keep their
 * given order, as the sort is stable.
 */
const byName = (a: Team, b: Team) => {
  const [first, second] = [a.teamName.toLowerCase(), b.teamName.toLowerCase()];
  return first < second ? -1 : Number(first > second);
};

interface TeamSearchProps {
  caption: string;
  teams: readonly Team[];
  loginCallback(team: Team): void;
  noResultsNode: ReactNode;
}

const TeamSearch = observer(({ caption, teams, loginCallback, noResultsNode }: TeamSearchProps) => {
  // The list must not move under the finger: teams that come later aren't in it.
  const [options] = useState(() => teams.map(({ _id, teamName }) => ({ value: _id, label: teamName })));
  // Holds the id rather than the team, so that the current record is looked up at each render.
  const [chosen, setChosen] = useState<string>();
  // Searches the live `teams`, not the fixed options. If the chosen team has gone since, this is
  // undefined and the login button disappears instead of passing on an old record.
  const team = teams.find(({ _id }) => _id === chosen);
  return (
    <>
      <UnseenHeading>{caption}</UnseenHeading>
      <SearchSelect
        label={caption}
        placeholder={i18n.__('new_player_onboarding_search')}
        options={options}
        noResults={noResultsNode}
        autoFocus
        onChoose={setChosen}
      />
      {team && <Button onClick={() => loginCallback(team)}>{`${fixed.loginAs} ${team.teamName}`}</Button>}
    </>
  );
});

interface TeamSelectProps {
  individual: boolean;
  teams: readonly Team[];
  setTeam(team: Team): void;
  /** Leads to a team of one's own; missing where none is taken. */
  newTeam?: () => void;
}

/** The choice of the team to which the player belongs. */
export const TeamSelect = observer(({ individual, teams, setTeam, newTeam }: TeamSelectProps) => {
  const theme = useTheme();
  const word = useWording();

  // Ten teams still make a list, eleven bring the search. The count is checked at each render, so
  // the form can change while the page is open. The hooks must stay above this return, because
  // React needs them in the same order each time.
  if (teams.length >= tooManyToList) {
    const newTeamText = individual
      ? word('new_player_onboarding_intro_button_new_individual')
      : word('new_player_onboarding_intro_button_new_team');
    return (
      <div className="question">
        <TeamSearch
          caption={i18n.__(
            individual ? 'new_player_onboarding_search_individual' : 'new_player_onboarding_search_team',
          )}
          teams={teams}
          loginCallback={setTeam}
          noResultsNode={
            newTeam ? (
              <p>
                {i18n.__('new_player_onboarding_search_notfound')}
                <br />
                <button type="button" className="textLink" onClick={newTeam}>
                  {newTeamText}
                </button>
              </p>
            ) : (
              <p>{i18n.__('nothing_found')}</p>
            )
          }
        />
      </div>
    );
  }
  // The list is copied before sorting, because `sort` works in place and would reorder the
  // caller's array.
  return (
    <div className="question">
      <h1 className="asked">
        {individual
          ? word('new_player_onboarding_teamselect_caption_individual')
          : word('new_player_onboarding_teamselect_caption')}
      </h1>
      <ul className="teams">
        {[...teams].sort(byName).map(team => (
          <li key={team._id}>
            <button type="button" style={themeProvider.teamItem(theme)} onClick={() => setTeam(team)}>
              {team.teamName}
              <span style={themeProvider.teamSelect(theme)}>
                <Icon name="next" />
              </span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
});
