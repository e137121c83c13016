import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Group } from '#model/places/groups.ts';
import type { createTeam as CreateTeam } from '#model/play/team-operations.ts';
import { remote } from '#platform/client/remote.ts';
import { Failure } from '#platform/shared/failures.ts';
import { refusalText } from '#ui/refusal-text.ts';
import { inform } from '../ui/dialogs.tsx';

const createTeam = remote<typeof CreateTeam>('createTeam');

/** What the server needs to know of a new team. */
type TeamRecord = Parameters<typeof createTeam>[1];

/** Makes a team of this phone's group, and gives its id. */
export function makeTeam({ _id }: Group, team: TeamRecord): Promise<string> {
  const minutesFromUTC = -new Date().getTimezoneOffset();
  return createTeam(_id, team, null, i18n.getLanguage() ?? 'en', minutesFromUTC);
}

/** Reasons that the players read in their own language. */
const reasons: Record<string, TextKey> = {
  302: 'group_locked_error',
  303: 'teams_name_taken_error',
  304: 'team_group_full_i',
};

/** Tells why the server refused something. */
export function tellFailure(failure: unknown): void {
  const reason = failure instanceof Failure ? reasons[failure.code] : undefined;
  const text = reason ? i18n.__(reason) : failure instanceof Error ? failure.message : String(failure);
  void inform(i18n.__('player_alert_error'), refusalText(failure, text));
}
