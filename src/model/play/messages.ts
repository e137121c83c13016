import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { Media } from '../content/media.ts';
import type { Texts } from '../content/texts.ts';
import type { PartitionedDocument } from '../partitions.ts';

export interface TeamAddress {
  teamId: string;
  groupId: string;
}

/** The game leaders of the group, or one of its teams. */
export type Address = 'host' | TeamAddress;

export type MessageType = 'HostToTeam' | 'TeamToHost' | 'TeamToTeam';

/** What the sender gives. */
export interface MessageContent extends Media {
  /** In the light markup of the player interface; read it by `markupOf`. */
  message: string;
  /** Written by people, not by the author of a game: only marks around whole words count. */
  typed?: boolean;
  linkUrl?: Texts;
  linkText?: Texts;
  /** The message raises no alert. */
  silent?: boolean;
}

export interface Message extends PartitionedDocument, MessageContent {
  from: Address;
  to: Address;
  type: MessageType;
  createdAt: Date;
  readStatus: 'unread' | 'read';
}

export const Messages = collection<Message>('Messages', {
  partitioned: true,
  indexes: ['to.groupId', 'from.groupId', 'to.teamId', 'from.teamId'],
});

/** How many messages wait, by team id, "host-" and team id, or "host-" and group id. */
export interface UnreadCount extends Document {
  count: number;
}

export const MessageCount = collection<UnreadCount>('MessageCount', { unstored: true });
