import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { clockText } from '#core/time.ts';
import type { ActionKind } from '#model/content/actions.ts';
import type { AssignmentStatus, UserAction } from '#model/play/progress.ts';

interface StatusRules {
  /** The word for the status in the list of assignments. */
  label?: TextKey;
  /** The team can open the assignment now, unless it has to wait for its next try. */
  isOpen?: boolean;
  /** Why the assignment can't be answered; some kinds have words of their own. */
  reason?: TextKey;
  reasons?: Partial<Record<ActionKind, TextKey>>;
}

const rules: Record<AssignmentStatus, StatusRules> = {
  new: { label: 'player_assignments_new_caption', isOpen: true },
  retry: { label: 'player_assignments_retry_caption', isOpen: true },
  sticky: { label: 'player_assignments_sticky_caption', isOpen: true },
  pending: {
    label: 'player_assignments_checking_caption',
    reason: 'answer_pending_check',
    reasons: { askphoto: 'photo_pending_check', askvideo: 'video_pending_check' },
  },
  declined: {
    label: 'player_assignments_declined_caption',
    reason: 'player_assignments_declined_caption',
    reasons: { askphoto: 'photo_rejected', askvideo: 'video_rejected' },
  },
  expired: { reason: 'player_assignments_expired_caption' },
  'retry-blocked': {},
};

type Status = Pick<UserAction, 'status' | 'actionType' | 'retryTimeoutUntil'>;

const waitUntil = ({ retryTimeoutUntil = 0 }: Status) => retryTimeoutUntil * 1000;

/** The team has to wait for its next try. */
export const isWaiting = (action: Status, now: number): boolean => waitUntil(action) > now;

export const isOpen = (action: Status, now: number): boolean =>
  !!rules[action.status].isOpen && !isWaiting(action, now);

const retryIn = (action: Status, now: number) =>
  action.status === 'retry' && isWaiting(action, now)
    ? i18n.__('player_assignments_retry_in_caption', { time: clockText(waitUntil(action) - now) })
    : undefined;

const textOf = (key: TextKey | undefined) => (key ? i18n.__(key) : '');

/** The word for an assignment's status in the list. */
export const statusLabel = (action: Status, now: number): string =>
  retryIn(action, now) ?? textOf(rules[action.status].label);

/** Whether the status covers an assignment, as it can't be answered for now. The main device may always try. */
export const isCovered = (action: Status, isMain: boolean, now: number): boolean =>
  action.status === 'expired' || (!isMain && !isOpen(action, now));

/** The text that says why an assignment is covered. */
export function coverText(action: Status, now: number): string {
  const { reason, reasons } = rules[action.status];
  return retryIn(action, now) ?? textOf(reasons?.[action.actionType] ?? reason);
}
