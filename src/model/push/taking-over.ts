import { compareStructural } from 'mobx';
import { isSame } from '#platform/shared/changes.ts';
import { isRecord } from '#platform/shared/filters.ts';
import type { Action, ActionSettings } from '../content/actions.ts';
import { isShortAnswer } from '../content/answer-details.ts';
import { isInEffect } from '../content/in-effect.ts';
import { ofKind } from '../content/newer-message.ts';
import { withWorkingSounds } from '../content/working-sound.ts';
import { type Part, withoutGaps } from './parts.ts';
import { type PushRule, pushableFields } from './pushable-fields.ts';
import type { PushedKind } from './worker-jobs.ts';

// A copy has taken over an element in two halves: its settings as of `version`, and what Locations write themselves, its
// texts, answers and media, as of `contentUpdated`. Where a number is still the original's, what differs is the copy's own.

export type Rules = readonly (readonly [name: string, rule: PushRule])[];

export const rulesOf = (kind: PushedKind, holds: (rule: PushRule, name: string) => unknown): Rules =>
  Object.entries(pushableFields[kind]).filter(([name, rule]) => holds(rule, name));

const ofEachKind = (holds: (rule: PushRule) => unknown): Record<PushedKind, Rules> => ({
  general: rulesOf('general', holds),
  properties: rulesOf('properties', holds),
  events: rulesOf('events', holds),
  actions: rulesOf('actions', holds),
});
const settings = ofEachKind(rule => !rule.own && !rule.always);
const own = ofEachKind(rule => rule.own);
const always = ofEachKind(rule => rule.always);

const hasChanged = (copy: Part, original: Part, { own }: PushRule): boolean =>
  own ? copy.contentUpdated !== original.contentUpdated : copy.version !== original.version;

const fieldOf = (part: Part, name: string, { beside }: PushRule): unknown =>
  Reflect.get(beside ? part : part.genericProperties, name);

const isAction = (part: Part): part is Action => 'actionType' in part;

/** Whether a field means something in this part: some settings of actions do so only beside others. */
const counts = (part: Part, name: string): boolean => !isAction(part) || isInEffect(name, part);

/** A value as people gave it: forms make empty lists, texts and numbers of missing ones, and nobody changed anything by that. */
const unlessEmpty = (value: unknown): unknown =>
  value === null || ((Array.isArray(value) || isRecord(value)) && !Object.keys(value).length) ? undefined : value;

/** Whether two values say the same: the forms of copies store the keys of records in an order of their own. */
const isAlike = (a: unknown, b: unknown): boolean => isSame(a, b) || compareStructural(a, b);

const areOther = (a: Part, b: Part, rules: Rules): Rules =>
  rules.filter(([name, rule]) => !isAlike(unlessEmpty(fieldOf(a, name, rule)), unlessEmpty(fieldOf(b, name, rule))));

/** Whether the two differ in what Locations may have of their own. */
export const hasOtherContent = (kind: PushedKind, a: Part, b: Part): boolean => areOther(a, b, own[kind]).length > 0;

/** The fields in which a copy differs from its original, as far as they mean something there. */
const differing = (copy: Part, original: Part, rules: Rules): string[] =>
  areOther(copy, original, rules).flatMap(([name]) => (counts(copy, name) ? name : []));

/** The fields in which the original has changed since, unless the copy has them as they are now. */
export function behindIn(copy: Part, original: Part, kind: PushedKind): string[] {
  const alike = isAction(copy) && isAction(original) ? ofKind(copy, original.actionType) : copy;
  return [
    ...differing(copy, original, always[kind]),
    ...(copy.version === original.version ? [] : differing(alike, original, settings[kind])),
    ...(copy.contentUpdated === original.contentUpdated ? [] : differing(alike, original, own[kind])),
  ];
}

/** The copy with these fields as the original has them; the very same when nothing changes. */
function withFieldsOf<P extends Part>(copy: P, original: Part, kind: PushedKind, rules: Rules): P {
  const source = {
    ...original,
    genericProperties: withWorkingSounds(copy.genericProperties, original.genericProperties),
  };
  const those = (beside: boolean) =>
    Object.fromEntries(
      rules
        .filter(([, rule]) => beside === (rule.beside ?? false))
        .map(([name, rule]) => [name, fieldOf(source, name, rule)]),
    );
  const next = {
    ...copy,
    ...those(true),
    genericProperties: withoutGaps({ ...copy.genericProperties, ...those(false) }),
  };
  // Fields that a push left out can still be pushed later: only a copy that has everything is up to date.
  if (!differing(next, original, settings[kind]).length) next.version = original.version;
  if (!differing(next, original, own[kind]).length) next.contentUpdated = original.contentUpdated;
  const whole = withoutGaps(next);
  return isSame(whole, copy) ? copy : whole;
}

/** Texts that come alone. All others that an action shows or asks for belong together, as a question and its answer do. */
const asides: readonly string[] = ['errorMessage', 'closeButtonText'];

/** What a change of a copy has brought into effect: nobody there has chosen what it says. */
function newInEffect(copy: Part, next: Part, original: Part): Rules {
  if (!isAction(next)) return [];
  const found = rulesOf('actions', (_, name) => !counts(copy, name) && counts(next, name) && counts(original, name));
  const isWhole = found.some(([name, rule]) => rule.own && !asides.includes(name));
  return isWhole ? [...own.actions, ...found] : found;
}

/**
 * These fields without those that mean nothing in the original, and would in the copy. Where they are what the action asks
 * for, its settings go along instead: a survey's question has no answer.
 */
function meaningful(copy: Part, original: Part, kind: PushedKind, rules: Rules): Rules {
  const next = withFieldsOf(copy, original, kind, rules);
  const odd = rules.filter(([name]) => counts(next, name) && !counts(original, name));
  const isWhole = odd.some(([name, rule]) => rule.own && !asides.includes(name));
  return isWhole ? [...rules, ...settings[kind]] : rules.filter(rule => !odd.includes(rule));
}

/** The copy with the original's values for all that has come into effect, and for what these bring into effect in turn. */
function withNewInEffect<P extends Part>(copy: Part, next: P, original: Part, kind: PushedKind): P {
  const after = withFieldsOf(next, original, kind, newInEffect(copy, next, original));
  return after === next ? next : withNewInEffect(copy, after, original, kind);
}

const hasSameCode = ({ codeInput, answer, altAnswer }: ActionSettings, next: ActionSettings): boolean =>
  !!codeInput &&
  isAlike(unlessEmpty(answer), unlessEmpty(next.answer)) &&
  isAlike(unlessEmpty(altAnswer), unlessEmpty(next.altAnswer));

/** The copy without boxes for a code where its answer is too long for them, unless either side had them for that answer. */
function withoutLongCode<P extends Part>(copy: Part, next: P, original: Part): P {
  if (!isAction(next)) return next;
  const { genericProperties: settings } = next;
  if (!settings.codeInput || isShortAnswer(settings)) return next;
  const isKnown = [copy, original].some(one => isAction(one) && hasSameCode(one.genericProperties, settings));
  return isKnown ? next : { ...next, genericProperties: { ...settings, codeInput: false } };
}

/** What a push gives of one kind. */
export interface Given {
  rules: Rules;
  /** The fields that go into every copy. Others go where the original has changed since the copy took them over. */
  picked: ReadonlySet<string>;
}

/**
 * The copy with what a push gives to it; the very same when that is nothing. For example, a Location asks the question of a
 * survey in words of its own, and its original has got a right answer since:
 * 1. `isSurvey` goes, as all that the author has picked, or that has changed since the copy took it over.
 * 2. Fields stay out that mean nothing in the original, such as a message for wrong answers that nobody reads there.
 * 3. Now the copy has a right answer, which nobody there has written. The original's comes along with its question, and so
 *    does all that these bring into effect in turn.
 * 4. Boxes for a code stay out where the copy's answer is too long for them.
 */
export function updated<P extends Part>(copy: P, original: Part, kind: PushedKind, { rules, picked }: Given): P {
  const goes = rules.filter(([name, rule]) => rule.always || picked.has(name) || hasChanged(copy, original, rule));
  const next = withFieldsOf(copy, original, kind, meaningful(copy, original, kind, goes));
  return next === copy ? copy : withoutLongCode(copy, withNewInEffect(copy, next, original, kind), original);
}
