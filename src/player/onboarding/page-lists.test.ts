/*
 * Checks which onboarding pages come up, and in what order, for a new team and for a player
 * joining one. The cases join the returned names with spaces and compare a single string, so a
 * missing, extra or moved page fails.
 */
import { expect, test } from 'vitest';
import type { Group } from '#model/places/groups.ts';
import type { Team } from '#model/play/teams.ts';
import { existingTeamPages, newTeamPages } from './page-lists.ts';

type Rules = Pick<Group, 'groupMainMode' | 'groupMakeTeamsMode' | 'groupFields' | 'lobbyGroup'>;

// Contact pages keep the group's own order, so phone comes before email in the second case. A
// field without an entry in `toldBy`, such as 'age', adds no page.
test.each<[string, Rules, string]>([
  ['teams', {}, 'intro name count pincode summary'],
  [
    'single players with a main device and two contact fields',
    { groupMainMode: true, groupMakeTeamsMode: 'individual', groupFields: ['phone', 'email'] },
    'intro name device-info phone email pincode summary',
  ],
  ['a lobby', { lobbyGroup: true }, 'intro name count pincode summary share'],
  ['a field that nobody knows', { groupFields: ['email', 'age' as 'email'] }, 'intro name count email pincode summary'],
])('a new team is asked page by page: %s', (_, group, pages) => {
  expect(newTeamPages(group).join(' ')).toBe(pages);
});

const asking: Rules = { groupFields: ['email', 'phone'] };

// An undefined team adds no contact pages, while an empty one lacks both. 'device-info' comes last
// before 'login' when the team is chosen here, but right after 'intro' when its code was given.
test.each<[string, Rules, Pick<Team, 'fields'> | undefined, boolean, string]>([
  ['before a team is chosen', { ...asking, groupMainMode: true }, undefined, false, 'intro select device-info login'],
  ['a team that told its address', asking, { fields: { hasEmail: true } }, false, 'intro select phone login'],
  ['a team that told nothing', asking, {}, false, 'intro select email phone login'],
  ['by its code', { ...asking, groupMainMode: true }, {}, true, 'intro device-info email phone login'],
  ['by the code of a team that isn’t listed', asking, undefined, true, 'intro login'],
])('who joins a team is asked what it has not told: %s', (_, group, team, isGiven, pages) => {
  expect(existingTeamPages(group, team, isGiven).join(' ')).toBe(pages);
});
