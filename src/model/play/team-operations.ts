import { z } from 'zod';
import { isContactAddress } from '#core/contact-address.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { pincodeValidator } from '#core/patterns.ts';
import { flag, id, orNothing, text, wholeNumber } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { holdTeam, refuseUnless, requireGroup } from '../access.ts';
import { dayOf, writeGameDay } from '../places/game-day.ts';
import { lockGroup } from '../places/group-lock.ts';
import { deviceRecord, languageCode } from './device-operations.ts';
import { createNewTeam, namesakeOf, refuseTeamFlood } from './team-creation.ts';
import { noteTeamLogin } from './team-logins.ts';
import { type Team, Teams } from './teams.ts';

const email = text(0, 254);
const phone = text(0, 40);
const contact = z.object({ email, hasEmail: flag, phone, hasPhone: flag }).partial();

/** A whole number of players. Forms send it as a text. */
const playerCount = z.union([
  wholeNumber(1),
  text(1, 10)
    .regex(/^0*[1-9]\d*$/)
    .transform(Number),
]);

const teamRecord = z.object({
  teamName: z.string().trim().min(1).max(100),
  teamPlayerCount: playerCount.optional(),
  teamPIN: z.string().refine(pincodeValidator).optional(),
  /** An empty list when the players were asked for nothing. */
  fields: z.union([contact, z.tuple([])]).optional(),
  consentGiven: flag.optional(),
  currentMain: deviceRecord.optional(),
  /** Asks for a code, whatever the text: the server draws it, or players could find out which codes there are. */
  teamAccessCode: text(0, 100).optional(),
});

/** Refuses a text that is no e-mail address: it gets the mail at the end of the game. */
export const refuseWrongAddress = (address: string | undefined): void =>
  refuseUnless(
    !address || isContactAddress(address),
    422,
    i18n.__('new_player_onboarding_player_email_invalid', {}, 'en'),
  );

/** Minutes by which clocks are apart from UTC at most. */
const halfDay = 14 * 60;

/** Players make a team of their group, and get its id. The last argument is their clock's distance from UTC in minutes. */
export const createTeam = operation(
  'createTeam',
  [id, teamRecord, orNothing(z.unknown()), languageCode, orNothing(wholeNumber(-halfDay, halfDay))],
  async (call, groupId, { fields, teamAccessCode, ...record }, _nobody, language, minutesFromUTC) => {
    await lockGroup(groupId);
    const group = await requireGroup(call, groupId, ['group'], 403, 'createTeam - unauthorized');
    const contact = Array.isArray(fields) ? {} : fields;
    refuseWrongAddress(contact?.email);
    const playersDay = writeGameDay(dayOf(serverNow() + (minutesFromUTC ?? 0) * 60_000));
    const knowsPhones = !!call.server?.browser?.length;
    const attributes = { ...record, fields: contact, hasAccessCode: !!teamAccessCode, knowsPhones };
    const teamId = await createNewTeam(group, attributes, language, { playersDay });
    await refuseTeamFlood(group, call.server?.address ?? '');
    await noteTeamLogin(teamId, call.server);
    return teamId;
  },
);

/** Makes numbered teams for a group in which players make none. Forms send the numbers as texts. */
export const createBatchTeams = serverOperation(
  'createBatchTeams',
  [
    id,
    orNothing(text(0, 100)),
    orNothing(z.coerce.number()),
    orNothing(playerCount).catch(undefined),
    orNothing(text(0, 100)),
    orNothing(flag),
    orNothing(flag),
  ],
  answers<void>(),
  // Teams that were made before a refusal stay.
  { stages: true },
);

export const checkTeamNameAvailable = operation('checkTeamNameAvailable', [id, text()], async (call, groupId, name) => {
  await requireGroup(call, groupId, ['group'], 403, 'checkTeamNameAvailable - unauthorized');
  const namesake = await namesakeOf(groupId, name);
  return namesake ? { available: false as const, teamId: namesake._id } : { available: true as const };
});

/**
 * Whether this is the team's PIN, or its access code. The phone that knows it joins the team. The last argument is the
 * language that its players read.
 */
export const validateTeamCode = serverOperation(
  'validateTeamCode',
  [id, id, orNothing(text(0, 100)), orNothing(deviceRecord), orNothing(flag), orNothing(languageCode)],
  answers<boolean>(),
);

/** Whether a team that a phone remembers still plays in this group. */
export const validateActiveTeam = serverOperation('validateActiveTeam', [id, id], answers<boolean>());

export const setTeamLanguage = operation('setTeamLanguage', [id, languageCode], async (call, teamId, language) => {
  await holdTeam(call, teamId, ['group'], 403, 'validateTeamPIN - unauthorized');
  const speak = (team: Team) => {
    team.teamLanguage = language;
  };
  await Teams.update(teamId, speak);
  return language;
});

/** Adds what the group's teams are asked for and this one has not told yet. What it has told stays. */
export const setFieldForTeam = serverOperation(
  'setFieldForTeam',
  [id, z.enum(['email', 'phone']), text(1, 254)],
  answers<void>(),
);
