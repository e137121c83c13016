import type { Address, Message, MessageType, TeamAddress } from '#model/play/messages.ts';
import type { Filter } from '#platform/shared/documents.ts';

export interface ChatParams {
  from: Address;
  to: Address;
  /** The kind of messages; without one they go from the host to a team. */
  type?: MessageType | 'Group';
}

function teamOf(side: Address, failure: string): TeamAddress {
  if (side === 'host' || !side.teamId) throw new Error(failure);
  return side;
}

function requireHost(side: Address, failure: string): void {
  if (side !== 'host') throw new Error(failure);
}

const by = (side: 'from' | 'to', { teamId, groupId }: TeamAddress): Filter<Message> => ({
  [`${side}.teamId`]: teamId,
  [`${side}.groupId`]: groupId,
});

interface Chat {
  team: TeamAddress;
  /** The kind of the messages that are written here. */
  type: MessageType;
  shown: Filter<Message>;
}

/** The sides of a chat, and the messages that it shows. A screen that names the wrong sides has a fault. */
export function chatOf({ from, to, type }: ChatParams): Chat {
  if (type === 'Group') throw new Error('Not supported chat type (yet)');
  if (type === 'TeamToHost' || type === 'TeamToTeam') {
    const team = teamOf(from, 'Invalid sender - expected Team ID');
    if (type === 'TeamToTeam') teamOf(to, 'Invalid recipient - expected Team ID');
    else requireHost(to, "Invalid recipient - expected 'host'");
    return { team, type, shown: { or: [by('to', team), by('from', team)] } };
  }
  requireHost(from, "Invalid sender - expected 'host'");
  const team = teamOf(to, 'Invalid recipient - expected Team ID');
  // Messages between teams are none of the host's business.
  const shown: Filter<Message> = {
    or: [
      { ...by('from', team), to: 'host' },
      { ...by('to', team), from: 'host' },
    ],
  };
  return { team, type: 'HostToTeam', shown };
}
