import { rulesOf } from './action-kinds.ts';
import type { Action, ActionKind, ActionSettings, Page } from './actions.ts';
import { usualSound } from './media.ts';

const ofPage = ['title', 'message', 'linkUrl', 'linkText', 'soundConfig'] as const;
const media = ['image', 'images', 'sound', 'video', 'ar', 'arButton', 'vr', 'vrButton'] as const;

/**
 * An older message as one of the two kinds that took its place. One that is confirmed becomes a message of pages, and
 * its text and media the first page.
 */
export function asNewerMessage<Message extends ActionSettings & { actionType: ActionKind }>(
  message: Message,
  actionType: ActionKind = message.readConfirm ? 'sendassignmentmessage' : 'sendchatmessage',
): Message {
  if (actionType !== 'sendassignmentmessage') return { ...message, actionType };
  const given = [...ofPage, ...media].flatMap(name => (message[name] === undefined ? [] : [[name, message[name]]]));
  const first: Page = { page: 1, soundConfig: usualSound, ...Object.fromEntries(given) };
  return { ...message, actionType, pages: [first] };
}

/** A copy of an action as the kind that its original is by now: with its own texts and media, where these move. */
export function ofKind(copy: Action, actionType: ActionKind): Action {
  if (copy.actionType === actionType) return copy;
  if (copy.actionType !== 'sendmessage') return { ...copy, actionType };
  const settings = asNewerMessage({ ...copy.genericProperties, actionType: copy.actionType }, actionType);
  const kept: readonly string[] = [...rulesOf(actionType).settings, 'quizModePropertiesWithValues'];
  const ofNewer = Object.entries(settings).filter(([name]) => kept.includes(name));
  return { ...copy, actionType, genericProperties: Object.fromEntries(ofNewer) };
}
