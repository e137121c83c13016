import { z } from 'zod';
import type { DerivedQuery } from '#platform/server/live/engine.ts';
import { publication, type Reader } from '#platform/server/publications.ts';
import { flag, id, orNothing, text } from '#platform/shared/arguments.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { reaches } from '../access.ts';
import { type Group, Groups } from '../places/groups.ts';
import { published, teamDetails } from '../published.ts';
import { Alerts } from './alerts.ts';
import { Answers } from './answers.ts';
import { Devices } from './devices.ts';
import { LiveLogItems } from './live-log.ts';
import { type Message, MessageCount, Messages, type UnreadCount } from './messages.ts';
import { rankedFields } from './ranking.ts';
import { type Team, Teams } from './teams.ts';
import { Tracks } from './tracks.ts';
import { Uploads } from './uploads.ts';

// What of a game reaches its players and its game leaders. Partitions that older screens name say nothing new: each group
// belongs to one, and a reader sees the own groups alone.

type Side = 'player' | 'leader';

/** From which side somebody sees a group; from none when it isn't theirs. */
async function sideOf({ user, watch }: Reader, groupId: string | null | undefined): Promise<Side | undefined> {
  if (!user || !groupId) return undefined;
  const [group] = (await watch(Groups.query({ _id: groupId }, { fields: ['_groupId'] }))) as Group[];
  if (reaches(user, group, 'gameleader')) return 'leader';
  return reaches(user, group, 'group') ? 'player' : undefined;
}

/** The group of a team; nothing when there is no such team. */
async function groupOf({ watch }: Reader, teamId: string | null | undefined): Promise<string | undefined> {
  if (!teamId) return undefined;
  const [team] = (await watch(Teams.query({ _id: teamId }, { fields: ['groupId'] }))) as Team[];
  return team?.groupId;
}

const ofTeam = (...keys: (keyof Team)[]) => keys;

/** What phones see of teams' contact data: all of them share a login, so it is only whether there are any. */
const contactAsked = ['fields.hasEmail', 'fields.hasPhone'] as const;

const playedTeam = [
  ...ofTeam('groupId', 'teamName', 'teamPlayerCount', 'teamLanguage', 'mainMode', 'currentMain', 'playerIconId'),
  ...ofTeam('properties', 'events', 'eventSteps', 'reviewSteps', 'stickySteps', 'placeableEvents', 'placedEvents'),
  ...ofTeam(
    'created',
    'placesAtEnd',
    'mapOverlay',
    'mapGPX',
    'othersVisible',
    'showHighscores',
    'invisible',
    'playerIconSize',
  ),
  ...contactAsked,
];

const otherTeam = [...ofTeam('groupId', 'teamName', 'invisible', 'awaitsPlayers'), ...contactAsked];
const rankedTeam = [...otherTeam, ...ofTeam('teamPlayerCount', 'properties', 'created')];

/** The fields from which a ranking is made: the group has the rest of each score. */
const valuedTeam = [...rankedFields, 'created', 'properties[]._id', 'properties[].value'] as const;

const ledTeam = ofTeam('groupId', 'teamName', 'teamPlayerCount', 'teamLanguage', 'currentMain', 'created');
const waitingAnswers = ofTeam('eventSteps', 'reviewSteps');

/** Fields that a page chooses, as a list or as the keys of a record. */
const selection = orNothing(z.union([z.array(text(1, 50)), z.record(z.string(), z.unknown())]));

publication(
  published.Teams,
  {
    teamOrGroup: orNothing(id),
    fields: selection,
    inDetail: orNothing(id),
    withAnswers: orNothing(flag),
    partition: orNothing(id),
  },
  async (reader, { teamOrGroup, fields: selected, inDetail: teamId, withAnswers }) => {
    const ofOneTeam = await groupOf(reader, teamOrGroup);
    const groupId = ofOneTeam ?? teamOrGroup;
    const side = await sideOf(reader, groupId);
    if (!side || !teamOrGroup || !groupId) return [];
    const which = ofOneTeam ? { _id: teamOrGroup, groupId } : { groupId };
    if (side === 'player') return [Teams.query(which, { fields: ofOneTeam ? playedTeam : rankedTeam })];

    const asked = Array.isArray(selected) ? selected : Object.keys(selected ?? {});
    const further = [...teamDetails.filter(field => asked.includes(field)), ...(withAnswers ? waitingAnswers : [])];
    const detailed = [...ledTeam, ...further];
    // Triggers are heavy: a page that shows those of one team gets no others.
    return teamId
      ? [Teams.query(which, { fields: ledTeam }), Teams.query({ _id: teamId, groupId }, { fields: detailed })]
      : [Teams.query(which, { fields: detailed })];
  },
);

/** Milliseconds between scores of other teams: of hundreds one scores each moment, and all their phones may look. */
const scoresMs = 1000;

/** The arguments: a partition, true and a partition, or false for what a ranking shows. */
const listed = { which: orNothing(z.union([flag, id])), scores: orNothing(id) };

publication(published.TeamsList, listed, async (reader, { which, scores }) => {
  const groupId = reader.user?.groupId;
  if (!groupId || (await sideOf(reader, groupId)) !== 'player') return [];
  if (which !== false) return [Teams.query({ groupId }, { fields: otherTeam })];
  return [Teams.query({ groupId }, { fields: scores === 'values' ? valuedTeam : rankedTeam, everyMs: scoresMs })];
});

const isLeader = async (reader: Reader, groupId: string | null | undefined): Promise<boolean> =>
  (await sideOf(reader, groupId)) === 'leader';

publication(published.OpenReviews, { groupId: orNothing(id), partition: orNothing(id) }, async (reader, { groupId }) =>
  groupId && (await isLeader(reader, groupId))
    ? [Teams.query({ groupId }, { fields: [...ofTeam('groupId', 'teamName'), ...waitingAnswers] })]
    : [],
);

const withoutPartitions = { fields: { without: ['_groupId'] } } as const;

const ofGroup = [
  [published.Answers, Answers],
  [published.Uploads, Uploads],
] as const;
for (const [name, records] of ofGroup) {
  publication(name, { groupId: orNothing(id) }, async (reader, { groupId }) =>
    groupId && (await isLeader(reader, groupId)) ? [records.query({ groupId }, withoutPartitions)] : [],
  );
}

const logLine = [
  ...(['createdAt', 'groupId', 'teamId', 'eventId', 'chainIndex', 'validateStepResult'] as const),
  ...(['eventStep.userAction._id', 'eventStep.userAction.actionType'] as const),
];

publication(
  published.LiveLogItems,
  { groupId: id, teamId: id, partition: orNothing(id) },
  async (reader, { groupId, teamId }) =>
    (await isLeader(reader, groupId))
      ? [LiveLogItems.query({ ...(teamId !== 'all' && { teamId }), groupId }, { fields: logLine })]
      : [],
);

const chat = { groupId: orNothing(id), teamId: orNothing(id), partition: orNothing(id) };

publication(published.Messages, chat, async (reader, { groupId, teamId }) => {
  const side = await sideOf(reader, groupId);
  if (!side || !groupId || (side === 'player' && !teamId)) return [];
  const to = { ...(teamId && { 'to.teamId': teamId }), 'to.groupId': groupId };
  const from = { ...(teamId && { 'from.teamId': teamId }), 'from.groupId': groupId };
  return [Messages.query({ or: [to, from] }, withoutPartitions)];
});

const unread = (key: string, filter: Filter<Message>): DerivedQuery => ({
  collection: MessageCount,
  key,
  from: Messages.query({ ...filter, readStatus: 'unread' }, { fields: ['readStatus'] }),
  make(messages) {
    const count: UnreadCount = { _id: key, count: messages.length };
    return [count];
  },
});

/** Counts the unread messages of all teams of a group in one query. Teams without any have no record. */
const unreadOfEachTeam = (groupId: string): DerivedQuery => ({
  collection: MessageCount,
  key: `host-${groupId}-each`,
  from: Messages.query({ 'from.groupId': groupId, to: 'host', readStatus: 'unread' }, { fields: ['from'] }),
  make(messages) {
    const counts = new Map<string, number>();
    for (const { from } of messages as Message[]) {
      if (from === 'host') continue;
      const _id = `host-${from.teamId}`;
      counts.set(_id, (counts.get(_id) ?? 0) + 1);
    }
    return [...counts].map(([_id, count]): UnreadCount => ({ _id, count }));
  },
});

/** The number of messages that a team has not read; for the host, of a team's, the whole group's or each team's. */
publication(
  published['unread-message-count'],
  {
    teamOrGroup: orNothing(id),
    isGroup: orNothing(flag),
    forHost: orNothing(flag),
    partition: orNothing(id),
    ofEachTeam: orNothing(flag),
  },
  async (reader, { teamOrGroup, isGroup, forHost, ofEachTeam }) => {
    const groupId = isGroup ? teamOrGroup : await groupOf(reader, teamOrGroup);
    const side = await sideOf(reader, groupId);
    if (!side || !teamOrGroup || !groupId || (forHost && side !== 'leader')) return [];
    if (!forHost) return [unread(teamOrGroup, { 'to.teamId': teamOrGroup, 'to.groupId': groupId })];
    if (ofEachTeam) return [unreadOfEachTeam(groupId)];
    const from = { ...(!isGroup && { 'from.teamId': teamOrGroup }), 'from.groupId': groupId };
    return [unread(`host-${teamOrGroup}`, { ...from, to: 'host' })];
  },
);

publication(published.Alerts, { teamId: orNothing(id) }, async (reader, { teamId }) =>
  teamId && (await sideOf(reader, await groupOf(reader, teamId)))
    ? [Alerts.query({ _id: teamId }, { fields: 'all' })]
    : [],
);

/** Whether a team may see where the others are. */
const seesOthers = async ({ watch }: Reader, groupId: string, team: string): Promise<boolean> =>
  (await watch(Teams.query({ _id: team, groupId, 'othersVisible.visible': true }, { fields: [] }))).length > 0;

/** Milliseconds between positions of other teams: each walking team reports its place once a second. */
const everyMs = 4000;

const followed = { groupId: orNothing(id), partition: orNothing(id), ownTeam: orNothing(id) };

/**
 * Game leaders follow all teams. A phone names its own: it follows the others while its team may see them, and its own where
 * one phone leads the team.
 */
publication(published.Tracks, followed, async (reader, { groupId, ownTeam: team }) => {
  const side = await sideOf(reader, groupId);
  if (!side || !groupId) return [];
  const place = ['team', 'groupId', 'coords.latitude', 'coords.longitude'] as const;
  if (side === 'leader') return [Tracks.query({ groupId }, { fields: [...place, 'createdAt'], everyMs })];
  if (!team) return [];
  const led = await reader.watch(Groups.query({ _id: groupId, groupMainMode: true }, { fields: [] }));
  const own = led.length ? [Tracks.query({ groupId, team }, { fields: place })] : [];
  if (!(await seesOthers(reader, groupId, team))) return own;
  const hidden = await reader.watch(Teams.query({ groupId, invisible: true }, { fields: [] }));
  const seen = { groupId, and: hidden.map(({ _id }) => ({ team: { not: _id } })) };
  return [Tracks.query(seen, { fields: place, everyMs }), ...own];
});

/** A phone's own record, or for game leaders the phones of several teams. */
publication(
  published.Devices,
  { teams: orNothing(z.union([id, z.array(id).max(1000)])), deviceId: orNothing(text(0, 200)) },
  async (reader, { teams, deviceId }) => {
    const teamIds = [teams ?? []].flat();
    const groupId = await groupOf(reader, teamIds[0]);
    const side = await sideOf(reader, groupId);
    if (!side || !groupId || (side === 'player' && !deviceId)) return [];
    const of = { teamId: { in: teamIds }, groupId, ...(deviceId && { deviceId }) };
    return [Devices.query(of, { fields: 'all' })];
  },
);
