import type { FileInfo } from '#model/content/media.ts';
import { Teams } from '#model/play/teams.ts';
import type { UploadKind } from '#model/play/upload-kinds.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { hasRoleFor } from '#platform/shared/users.ts';
import { activeTeam } from '../client-state.ts';
import { currentPage } from '../navigation.ts';

/** The assignment that a photo or video answers. */
export interface Question {
  /** The whole trigger key. */
  eventId: string;
  /** The answer is meant for this action, and for none that comes after it. */
  actionId?: string;
  /** The `timestamp` of the assignment: the same action may be asked again meanwhile. */
  askedAt?: number;
  isReview?: boolean;
}

/** A photo or video on its way, with all that is needed to go on after a reload. */
export type Sending = Meant & ({ file: File } | { stored: FileInfo });

interface Meant {
  id: string;
  /** When the file was handed in. Those that an earlier version has kept don't say. */
  since?: number;
  type: UploadKind;
  userId: string | null;
  groupId: string;
  teamIds: readonly string[];
  /** A game leader writes to the teams; players answer an assignment, or write to their game leader. */
  isHost: boolean;
  question?: Question;
}

/** `teamId`: the team that gets it, or "game" for all; by default the one that is played, or led, here. */
export function newSending(type: UploadKind, file: File, question?: Question, teamId?: string): Sending {
  const { _id: groupId = '', _team } = currentPage().params;
  const { user, userId } = pageClient();
  const isHost = hasRoleFor(user, 'gameleader', groupId);
  const chosen = teamId ?? (isHost ? _team : clientState.get(activeTeam));
  const teamIds = chosen === 'game' ? Teams.live.find({ groupId }).map(({ _id }) => _id) : [chosen ?? ''];
  return {
    id: randomId(),
    since: serverNow(),
    type,
    userId,
    groupId,
    teamIds,
    isHost,
    question: isHost ? undefined : question,
    file,
  };
}

/** Whether the file was handed in less than a day ago. */
export const isRecent = ({ since = 0 }: Sending): boolean => serverNow() - since < dayMs;

/** The name of a file that was made here: it tells game leaders which team sent it. */
export function fileName(type: UploadKind, ending: string): string {
  const teamName = Teams.live.findOne(clientState.get(activeTeam))?.teamName;
  return `${teamName || `trovel-${type}`}-${randomId(9)}${ending}`;
}
