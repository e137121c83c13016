import { globals } from '#core/globals.ts';
import type { PerLanguage } from '#core/languages.ts';
import type { GameSetting } from '#model/booking/booking.ts';
import type { Experience } from '#model/booking/booking-operations.ts';
import type { LinkEntry } from '#model/content/texts.ts';
import { type PlayValues, storedMaking, teamMakingOf } from '../group-values.ts';

/** The option for no choice. */
export const none = 'none';

/** What the form of a rate's settings holds, beside the icon. */
export interface SettingValues extends PlayValues {
  gameTypeId: string;
  gameId: string;
  experienceId: string;
  experienceRateId: string;
  groupNamePrefix: string;
  groupDayCount: number | '';
  groupSendEmail: boolean;
  /** Templates of the e-mail service by language; "none" for the system's own mail. */
  templates: PerLanguage<string>;
  /** Links of the group, which no field shows. */
  groupGameLinks?: LinkEntry[];
}

/** The form's values for a setting, or for a new one. */
export function settingValuesOf(setting: GameSetting | undefined): SettingValues {
  const group = setting?.gameSettings ?? {};
  const templates = Object.entries(group.groupMailTemplate?.templateId ?? {});
  return {
    gameTypeId: setting?.gameTypeId ?? none,
    gameId: setting?.gameId ?? none,
    experienceId: setting?.experienceId ?? '',
    experienceRateId: setting?.experienceRateId ?? '',
    groupNamePrefix: group.groupNamePrefix ?? '',
    groupTeamCount: group.groupTeamCount ?? 0,
    groupDayCount: group.groupDayCount ?? 30,
    groupLanguages: group.groupLanguages ?? [...globals.AVAILABLE_LANGUAGES],
    groupFields: group.groupFields ?? [],
    groupSendEmail: group.groupSendEmail ?? false,
    groupGPX: group.groupGPX ?? null,
    teamMaking: teamMakingOf(group),
    groupValidity: group.groupValidity ?? 'until',
    enforceTeamCount: group.enforceTeamCount ?? false,
    groupGameName: group.groupGameName ?? {},
    groupGameDescription: group.groupGameDescription ?? {},
    groupGameLinks: group.groupGameLinks,
    templates: Object.fromEntries(templates.map(([language, id]) => [language, String(id)])),
  };
}

/** The chosen rate, with its name and that of its experience; nothing while the booking account doesn't have them. */
export function chosenRate({ experienceId, experienceRateId }: SettingValues, experiences: readonly Experience[]) {
  const experience = experiences.find(({ id }) => id === experienceId);
  // A product that is sold in one way alone has none.
  const onlyWay = { id: '', name: '' };
  const rate = experience?.rates.length ? experience.rates.find(({ id }) => id === experienceRateId) : onlyWay;
  if (!experience || !rate) return undefined;
  return { experienceName: experience.name, experienceRateId: rate.id, experienceRateName: rate.name };
}

/** The record that a save sends, beside those names. */
export function settingOf(values: SettingValues, groupIconId: string | undefined) {
  const { gameTypeId, gameId, experienceId, experienceRateId, teamMaking, templates, ...group } = values;
  return {
    gameTypeId,
    gameId,
    experienceId,
    experienceRateId,
    gameSettings: {
      ...group,
      ...storedMaking(teamMaking),
      groupTeamCount: group.groupTeamCount || 0,
      groupDayCount: group.groupDayCount || 0,
      groupGPX: group.groupGPX ?? undefined,
      groupMailTemplate: { templateId: templates },
      groupIconId,
    },
  };
}
