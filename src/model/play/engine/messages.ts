/*
 * Words a message for one team and queues its sending as an effect of the turn; nothing is sent
 * here.
 */
import type { ActionSettings } from '../../content/actions.ts';
import type { MessageContent } from '../messages.ts';
import type { Outcome } from '../progress.ts';
import type { Team } from '../teams.ts';
import { passes, type Step, textFor } from './turn.ts';

const media = ['image', 'images', 'video', 'sound', 'ar', 'arButton', 'vr', 'vrButton'] as const;
const kept = [...media, 'linkUrl', 'linkText', 'silent'] as const;

/** A message of the game as one team gets it in its chat. */
export function messageFor(team: Pick<Team, 'teamLanguage'>, settings: ActionSettings): MessageContent {
  // Settings left out get no key at all, rather than one that holds undefined.
  const given = kept.filter(name => settings[name] !== undefined).map(name => [name, settings[name]]);
  return { message: textFor(team, settings.message), ...Object.fromEntries(given) };
}

export function sendMessage({ turn, team, action, settings }: Step): Outcome {
  const isForAll = settings.appliesTo === 'group';
  const to = isForAll ? 'every team' : team._id;
  // A message for one team is queued each time, one for every team just where `speaksToAll`
  // agrees. The step passes either way.
  if (!isForAll || turn.speaksToAll(action)) turn.effects.push({ do: 'send message', to, settings });
  return passes(textFor(team, settings.message));
}
