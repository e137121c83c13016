import { z } from 'zod';
import { told } from '#core/i18n/refusals.ts';
import { id, openRecord, orNothing, text, wholeNumber } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Fresh } from '#platform/shared/documents.ts';
import { operation } from '#platform/shared/operation.ts';
import { serverWork, stage } from '#platform/shared/server-work.ts';
import { hasRole, hasRoleAnywhere } from '#platform/shared/users.ts';
import { actsFor, reaches, refuseUnless, teamOfGroup, withoutProtected } from '../access.ts';
import type { FileInfo } from '../content/media.ts';
import { mediaSchemas } from '../content/media-schemas.ts';
import { texts } from '../content/setting-rules.ts';
import { type Group, Groups } from '../places/groups.ts';
import {
  type Address,
  type Message,
  type MessageContent,
  Messages,
  type MessageType,
  type TeamAddress,
} from './messages.ts';
import { storedFile } from './upload-operations.ts';

/** A message as it is stored, among the records of its group's customer. */
export const newMessage = (
  { _groupId }: Pick<Group, '_groupId'>,
  content: MessageContent,
  from: Address,
  to: Address,
  type: MessageType = 'HostToTeam',
  at = serverNow(),
): Fresh<Message> => ({
  ...content,
  to,
  from,
  type,
  createdAt: new Date(at),
  readStatus: 'unread',
  ...(_groupId && { _groupId }),
});

let latest = 0;
/** The time of the next message: those that a phone kept arrive within a millisecond, and stay in their order. */
function nextMoment(): number {
  const now = serverNow();
  const isFarApart = Math.abs(now - latest) > 1000;
  latest = isFarApart ? now : Math.max(now, latest + 1);
  return latest;
}

const captions = orNothing(texts.schema);
const content = openRecord({
  message: text(),
  silent: z.boolean().optional(),
  linkUrl: captions,
  linkText: captions,
  ...mediaSchemas,
});
type Sent = z.output<typeof content>;
const teamAddress = z.object({ teamId: z.string(), groupId: z.string() }).partial();
const address = z.union([z.literal('host'), teamAddress]);

type Side = z.output<typeof address>;
const isTeam = (side: Side): side is TeamAddress => typeof side === 'object' && !!side.teamId && !!side.groupId;
const isHost = (side: Side): side is 'host' => side === 'host';
const isAddress = (side: Side): side is Address => isTeam(side) || isHost(side);

/** Who writes to whom, by the kind of message. Other kinds go from the host to a team. */
const roads: Partial<Record<string, [from: (side: Side) => boolean, to: (side: Side) => boolean]>> = {
  TeamToHost: [isTeam, isHost],
  TeamToTeam: [isTeam, isTeam],
};

/** Milliseconds for which a phone's message waits when it writes more than people do. */
export const restOfWriter = serverWork<[login: string, letters: number], number>('restOfWriter');

/** The photo of a player's message: one that the group has sent, never a file that lies elsewhere. */
async function photoOf({ image }: Sent, groupId: string, teamId: string): Promise<Pick<Sent, 'image'>> {
  return image ? { image: (await storedFile(image as FileInfo, groupId, teamId)) ?? image } : {};
}

const tenMinutes = 600_000;

export const createMessage = operation(
  'createMessage',
  [content, address, address, orNothing(text(1, 20)), orNothing(wholeNumber(0, tenMinutes))],
  async (call, sent, from, to, kind, delay) => {
    const type = (kind ?? 'HostToTeam') as MessageType;
    const user = await call.user();
    const groupOf = async (side: typeof to) => (isTeam(side) ? Groups.findOne(side.groupId) : undefined);
    const isPlaying = hasRole(user, 'group', 'gameleader') || reaches(user, await groupOf(to), 'gameleader');
    refuseUnless(isPlaying, 403, 'createMessage - Unauthorized');
    refuseUnless(kind !== 'Group', 500, 'Not supported message type (yet)');
    const [sends, receives] = roads[type] ?? [isHost, isTeam];
    refuseUnless(sends(from) && isAddress(from), 403, 'Invalid sender');
    refuseUnless(receives(to) && isAddress(to), 403, 'Invalid recipient');

    // Players write for the teams of their own group, and only its game leaders as its host.
    const teams = [from, to].filter(isTeam);
    const group = await groupOf(teams[0] ?? 'host');
    const known = await Promise.all(teams.map(({ groupId, teamId }) => teamOfGroup(groupId, teamId)));
    const isOwn = known.every(team => team && team.groupId === group?._id);
    const mayWrite = reaches(user, group, 'gameleader', ...(isHost(from) ? [] : (['group'] as const)));
    const sender = isTeam(from) ? known[0] : undefined;
    const isAllowed = !!group && isOwn && mayWrite && (!sender || (await actsFor(call, group, sender)));
    refuseUnless(isAllowed, 403, 'You are not authorized to send message');
    refuseUnless(!group.archived, 410, told('gameleader_group_over'));

    const { login } = call.server ?? {};
    const isLeader = reaches(user, group, 'gameleader');
    // Game leaders write to hundreds of teams at once.
    const rest = login && !isLeader && (await restOfWriter(login, JSON.stringify(sent).length));
    // An answer to a question doesn't wait behind messages.
    if (rest) call.server?.letNextStart();
    const wait = (delay ?? 0) + (rest || 0);
    if (wait && call.server) await new Promise(resolve => setTimeout(resolve, wait));
    // Links and scenes come from the game and its leaders: a team could have others taken for theirs.
    const name = type === 'TeamToTeam' ? `${sender?.teamName}: ` : '';
    const messageId = await stage(async () => {
      const kept = isLeader ? withoutProtected(sent) : await photoOf(sent, group._id, known[0]?._id ?? '');
      const message: MessageContent = { ...kept, message: name + sent.message, typed: true };
      return Messages.insert(newMessage(group, message, from, to, type, nextMoment()));
    });
    return { ...(isTeam(to) && { teamId: to.teamId }), messageId };
  },
  { stages: true },
);

export const setMessageReadStatus = operation(
  'setMessageReadStatus',
  [id, z.enum(['unread', 'read'])],
  async (call, messageId, readStatus) => {
    const user = await call.user();
    const isPlaying = hasRole(user, 'group') || hasRoleAnywhere(user, 'gameleader');
    refuseUnless(isPlaying, 403, 'setMessageReadStatus - Unauthorized');
    const { from, to } = (await Messages.findOne(messageId)) ?? {};
    const { groupId } = [from, to].find(side => typeof side === 'object') ?? {};
    if (!groupId || !reaches(user, await Groups.findOne(groupId), 'group', 'gameleader')) return 0;
    return Messages.updateMany({ _id: messageId }, message => {
      message.readStatus = readStatus;
    });
  },
);
