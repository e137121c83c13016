import { z } from 'zod';
import { refuseUnless } from '../access.ts';
import { choice, flag, known, number, type SchemasOf, text, texts, type Whole } from '../content/setting-rules.ts';
import type { ContactField, Group } from './groups.ts';
import { route } from './location-operations.ts';

const contactFields: readonly string[] = ['email', 'phone'] satisfies ContactField[];
const isContactField = (field: string): field is ContactField => contactFields.includes(field);

const list = { schema: z.array(z.string()) };

/** The fields of a request that also stand in the settings by which bookings become groups. */
export const groupSettings = {
  groupTeamCount: number,
  enforceTeamCount: flag,
  groupLanguages: list,
  groupFields: { schema: list.schema.transform(fields => fields.filter(isContactField)) },
  groupIconId: text,
  groupMakeTeamsMode: choice('teams', 'individual'),
  groupMainMode: flag,
};

/** The fields that the server gives a group: its game, its codes, and its later state. */
type Given =
  | ('game' | 'events' | 'toldToAll' | 'hasRandomLocations' | 'randomLoginEventsPlaced' | 'lobbyGroup' | 'createdBy')
  | ('groupAccessCode' | 'groupGameCode' | 'groupHostCode' | 'logToken' | 'publicToken')
  | ('activated' | 'locked' | 'archived' | 'logsArchive' | 'answersArchived' | 'playersForgotten');
/** The fields of a request that a group doesn't have. */
type Beside = 'groupId' | 'gameId' | 'gameName' | 'gameDescription' | 'source';

// An empty value counts as none, but for a route that was taken away.
const request = z.intersection(
  z.object({ groupGPX: route.nullable().optional() }),
  known({
    groupId: text,
    gameId: text,
    groupName: text,
    /** "DD-MM-YYYY" */
    groupGameDate: text,
    ...groupSettings,
    groupPlayerCount: number,
    groupValidity: text,
    groupPaymentMethod: text,
    groupBillingTag: text,
    groupIsTest: flag,
    groupIsReview: flag,
    groupIsInstant: flag,
    letItSnow: flag,
    gameName: texts,
    gameDescription: texts,
    source: text,
    bokunBookingId: text,
  } satisfies Record<keyof SchemasOf<Group, Given | 'groupGPX'> | Beside, { schema: z.ZodType }>),
);

/** What the group form sends; outside systems may send texts for numbers and flags. */
export type GroupRequest = z.output<typeof request>;
export const groupRequest: z.ZodType<GroupRequest, GroupRequest> = request;

/** What the form of a group sends; the other fields are for outside systems. */
export type SentGroup = Whole<Omit<GroupRequest, 'groupPaymentMethod' | 'letItSnow' | 'source' | 'bokunBookingId'>>;

/** The fields that a group keeps as they were sent, when it is made and whenever it changes. */
export const plainSettings = ({
  groupId,
  gameId,
  groupName,
  groupGameDate,
  groupValidity,
  groupPaymentMethod,
  groupBillingTag,
  groupIsTest,
  gameName,
  gameDescription,
  source,
  bokunBookingId,
  ...settings
}: GroupRequest) => settings;

const validities = ['until', 'onetime_until'] as const;

/** The rule by which the group's day counts. */
export function validityOf({ groupValidity }: GroupRequest): (typeof validities)[number] | undefined {
  const known = validities.find(validity => validity === groupValidity);
  refuseUnless(groupValidity === undefined || known !== undefined, 422, 'Invalid value for Group validity.');
  return known;
}
