import type { ContactField, Group } from '#model/places/groups.ts';
import type { Team } from '#model/play/teams.ts';

export type PageName = 'intro' | 'name' | 'device-info' | 'count' | ContactField | 'pincode' | 'summary' | TeamPage;
type TeamPage = 'select' | 'login' | 'share';

type Rules = Pick<Group, 'groupMainMode' | 'groupMakeTeamsMode' | 'groupFields' | 'lobbyGroup'>;

/** The fields by which a team tells that it has given a contact. */
export const toldBy: Record<ContactField, keyof NonNullable<Team['fields']>> = { email: 'hasEmail', phone: 'hasPhone' };

// Groups that other systems made may name fields that nobody asks for here.
const askedFields = ({ groupFields = [] }: Rules) => groupFields.filter(field => Object.hasOwn(toldBy, field));

/** The pages with the questions for a new team. */
export function newTeamPages(group: Rules): PageName[] {
  const pages: PageName[] = ['intro', 'name'];
  if (group.groupMainMode) pages.push('device-info');
  if (group.groupMakeTeamsMode !== 'individual') pages.push('count');
  pages.push(...askedFields(group), 'pincode', 'summary');
  if (group.lobbyGroup) pages.push('share');
  return pages;
}

/**
 * The pages for a player who joins a team, which also ask for the contact data that it lacks. `isGiven`: the team came
 * with its code and is not chosen here.
 */
export function existingTeamPages(group: Rules, team?: Pick<Team, 'fields'>, isGiven = false): PageName[] {
  const missing = team ? askedFields(group).filter(field => !team.fields?.[toldBy[field]]) : [];
  const device: PageName[] = group.groupMainMode ? ['device-info'] : [];
  return isGiven ? ['intro', ...device, ...missing, 'login'] : ['intro', 'select', ...missing, ...device, 'login'];
}
