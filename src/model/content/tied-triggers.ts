/*
 * Builds the blank trigger that accompanies one placed by players, and keeps such pairs adjacent
 * in a list; neither function touches storage, and the owner's blankEventUponPlacement is what
 * links the two.
 */
import { i18n } from '#core/i18n/i18n.ts';
import type { Trigger } from './triggers.ts';

type Named = Pick<Trigger, 'eventName' | 'eventDescription'>;

const inEachLanguage = (texts: Named['eventName'] = {}, write: (text: string, language: string) => string) =>
  Object.fromEntries(Object.entries(texts).map(([language, text]) => [language, write(text, language)]));

/** The blank trigger that fires when players place this one. */
export const tiedTrigger = ({ eventName, eventDescription }: Named) =>
  ({
    eventType: 'blank',
    eventName: inEachLanguage(
      eventName,
      (name, language) => `${name} ${i18n.__('latlng_user_blank_name_suffix', {}, language)}`,
    ),
    eventDescription: inEachLanguage(eventDescription, (_, language) =>
      i18n.__('latlng_user_blank_default_description', { eventName: eventName[language] ?? '' }, language),
    ),
    genericProperties: { tied: true },
  }) satisfies Partial<Trigger>;

/** The list of ids with each tied trigger right behind the one to which it belongs. */
export function besideTheirOwners(ids: readonly string[], triggers: readonly Trigger[]): string[] {
  const tiedTo = new Map(
    triggers.map(({ _id, genericProperties }) => [_id, genericProperties.blankEventUponPlacement]),
  );
  // A follower counts only if the list itself holds it, so the result never gains an id that
  // wasn't passed in: [tied, a, flag] becomes [a, flag, tied].
  const tied = new Set(ids.flatMap(id => tiedTo.get(id) ?? []).filter(id => ids.includes(id)));
  const order = ids.flatMap(id => {
    const follower = tiedTo.get(id);
    if (tied.has(id)) return [];
    return follower && tied.has(follower) ? [id, follower] : [id];
  });
  // An id that was passed twice keeps its first place.
  return [...new Set(order)];
}
