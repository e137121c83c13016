import { mediaObjTranslate } from '#core/languages.ts';
import type { MediaValue } from '../../content/media.ts';
import type { Outcome } from '../progress.ts';
import { passes, type Step } from './turn.ts';

type Switch = 'sendGroupId' | 'sendTeamId' | 'sendTeamName' | 'sendActionId' | 'sendMediaUrl';

const parameters: Record<Switch, [name: string, value: (step: Step) => string | undefined]> = {
  sendGroupId: ['groupId', ({ turn }) => turn.group._id],
  sendTeamId: ['teamId', ({ team }) => team._id],
  sendTeamName: ['teamName', ({ team }) => team.teamName],
  sendActionId: ['actionId', ({ action }) => action._id],
  sendMediaUrl: ['mediaUrl', mediaBefore],
};

/** What the team sent for the previous action, else the picture or sound of that action. */
function mediaBefore({ turn, team, action, sent }: Step): string | undefined {
  const previous = turn.actions.find(({ nextActions }) => nextActions.default === action._id);
  const { image, images, sound } = previous?.genericProperties ?? {};
  const inLanguage = <T>(value: MediaValue<T> | undefined) => mediaObjTranslate<T>(value, team.teamLanguage);
  return sent?.fileInfo.url ?? inLanguage(image)?.url ?? inLanguage(images)?.[0]?.url ?? inLanguage(sound)?.url;
}

/** Has the author's address called with the values that were chosen. The chain doesn't wait for it. */
export function callWebhook(step: Step): Outcome {
  const { callWebhookUrl: url = '' } = step.settings;
  if (!URL.canParse(url) || new URL(url).protocol !== 'https:') return passes('This action has no web address to call');
  const address = new URL(url);
  const given = Object.entries(parameters).flatMap(([setting, [name, value]]) => {
    const text = step.settings[setting as Switch] && value(step);
    return text ? [[name, text] as const] : [];
  });
  for (const [name, text] of given) address.searchParams.set(name, text);
  const of = { teamId: step.team._id, eventId: step.entry.eventId };
  step.turn.effects.push({ do: 'call webhook', url: given.length ? address.href : url, ...of });
  return passes(`Called ${address.host}`);
}
