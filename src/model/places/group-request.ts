import { z } from 'zod';
import { mergedOver } from '#core/merging.ts';
import * as stored from '#platform/shared/shapes.ts';
import { refuseUnless } from '../access.ts';
import {
  began,
  choice,
  flag,
  known,
  listOf,
  number,
  route,
  type StoredRulesOf,
  text,
  texts,
  type Whole,
} from '../content/setting-rules.ts';
import { writeGameDay } from './game-day.ts';
import type { ContactField, Group } from './groups.ts';

const contactFields = ['email', 'phone'] as const satisfies readonly ContactField[];
const isContactField = (field: string): field is ContactField => contactFields.some(known => known === field);

/** The fields of a request that also stand in the settings by which bookings become groups. */
export const groupSettings = {
  groupTeamCount: number,
  enforceTeamCount: flag,
  groupLanguages: listOf(text),
  groupFields: {
    schema: z.array(z.string()).transform(fields => fields.filter(isContactField)),
    shape: stored.listOf(stored.oneOf(...contactFields)),
  },
  groupIconId: text,
  groupMakeTeamsMode: choice('teams', 'individual'),
  groupMainMode: flag,
};

/** The fields that the server gives a group: its game, its codes, and its later state. */
type Given =
  | ('game' | 'edition' | 'nextOfRemoved' | 'events' | 'toldToAll' | 'hasRandomLocations' | 'randomLoginEventsPlaced')
  | ('lobbyGroup' | 'createdBy' | 'bookedDay')
  | ('groupAccessCode' | 'groupGameCode' | 'groupHostCode' | 'logToken' | 'publicToken')
  | ('activated' | 'locked' | 'archived' | 'resultsMailed' | 'logsArchive' | 'answersArchived' | 'forgottenUntil');

/** The fields of a group that people set. */
export const groupFields = {
  groupName: text,
  /** Sent as "DD-MM-YYYY". */
  groupGameDate: { ...text, shape: stored.seconds },
  ...groupSettings,
  groupPlayerCount: number,
  groupValidity: { ...text, shape: stored.asStored },
  groupPaymentMethod: { ...text, shape: stored.asStored },
  groupBillingTag: text,
  groupIsTest: flag,
  groupIsReview: flag,
  groupIsInstant: flag,
  letItSnow: flag,
  bokunBookingId: text,
} satisfies StoredRulesOf<Group, Given | 'groupGPX'>;

// An empty value counts as none, but for a route that was taken away.
const request = z.intersection(
  z.object({ groupGPX: route.schema.nullish() }),
  known({
    ...groupFields,
    // A group doesn't have these.
    groupId: text,
    gameId: text,
    gameName: texts,
    gameDescription: texts,
    source: text,
  }).schema,
);

/** What the group form sends; outside systems may send texts for numbers and flags. */
export type GroupRequest = z.output<typeof request>;
export const groupRequest: z.ZodType<GroupRequest, GroupRequest> = request;

/** The request of a change, with that from which its author began. */
export const changedGroup = groupRequest.and(z.object({ before: began(groupRequest) }));

const names = [...Object.keys(groupFields), 'groupGPX'];

/** The request as it holds for the stored group: what its author left alone stays as others have set it since. */
export function requestOver({ before, ...sent }: z.output<typeof changedGroup>, group: Group): GroupRequest {
  return mergedOver(sent, before, { ...group, groupGameDate: writeGameDay(group.groupGameDate) }, names);
}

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
