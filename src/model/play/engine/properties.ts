import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { asTyped } from '#core/typed-text.ts';
import { getCastedValue, stringToBoolean } from '#core/values.ts';
import type { CompareOperator, PropertyChange } from '../../content/actions.ts';
import { startingValue } from '../../content/casting.ts';
import type { PropertyCopy, PropertyValue } from '../../content/properties.ts';
import { quizChangesOf } from '../../content/quiz-changes.ts';
import type { Outcome } from '../progress.ts';
import type { Team } from '../teams.ts';
import { triggerIdOf } from '../trigger-key.ts';
import { failureFor, fireForError } from './failures.ts';
import { outcome, passes, type Step, type Turn, textFor, triggerFor } from './turn.ts';

/** The copy that holds the value: the team's, or the group's for a value that all share. */
function propertyFor({ group }: Turn, team: Team, id: string | undefined): PropertyCopy | undefined {
  const ofGroup = group.game.properties.find(({ _id }) => _id === id);
  const isShared = ofGroup && ofGroup.propertyAppliesTo !== 'player';
  return isShared ? ofGroup : team.properties.find(({ _id }) => _id === id);
}

const currentValue = (property: PropertyCopy): PropertyValue => property.value ?? startingValue(property);

const arithmetic: Partial<Record<string, (value: number, by: number) => number>> = {
  sum: (value, by) => value + by,
  dif: (value, by) => value - by,
  product: (value, by) => value * by,
  divide: (value, by) => value / by,
};

/** Rounds a sum: 0.1 and 0.2 make 0.30000000000000004, which no check for 0.3 would ever match. */
function withoutDust(value: number): number {
  if (Number.isInteger(value)) return value;
  // A third that is taken three times is whole again.
  const short = Number(value.toPrecision(11));
  return String(short).length <= 10 ? short : Number(value.toPrecision(14));
}

function changedValue(property: PropertyCopy, { operator = 'assignValue', value }: PropertyChange): PropertyValue {
  if (property.propertyType !== 'number') return getCastedValue(value, property.propertyType);
  const by = getCastedValue(value, 'number');
  return withoutDust(arithmetic[operator]?.(Number(currentValue(property)), by) ?? by);
}

/** Makes all of these changes or none: one that ends in no number, or beyond all numbers, leaves the values alone. */
function applyChanges(turn: Turn, changes: readonly (readonly [PropertyCopy, PropertyChange])[]): void {
  const before = changes.map(([property]) => property.value);
  // The changes come one after the other: a value that all teams share may be both won by one and paid by the other.
  for (const [property, change] of changes) property.value = changedValue(property, change);
  if (changes.some(([{ value }]) => typeof value === 'number' && !Number.isFinite(value))) {
    for (const [i, [property]] of changes.entries()) property.value = before[i];
    const details = { properties: changes.map(([{ _id }, { operator, value }]) => ({ _id, operator, value })) };
    turn.effects.push({ do: 'note', message: 'A property stays as it is: the change gives no number', details });
  }
}

const mark = (value: boolean) =>
  value ? "<i class='fi-check icon-green icon-font-16'>" : "<i class='fi-x icon-red icon-font-16'>";

const isTold = ({ propertyDisplayUser, propertyAlert }: PropertyCopy) =>
  propertyDisplayUser !== false && propertyAlert !== false;

/** A value in a message, which is read with its markup. */
const shownValue = (value: PropertyValue): string => asTyped(String(value));

const newValue = (team: Team, property: PropertyCopy, shown = shownValue(currentValue(property))): string =>
  `${textFor(team, property.propertyName)} ${i18n.__('assign_new_value', {}, team.teamLanguage)} ${shown}`;

const failed = (team: Team, key: TextKey): Outcome =>
  outcome({ message: i18n.__(key, {}, team.teamLanguage), code: globals.CODE_ERROR });

function change(turn: Turn, team: Team, id: string | undefined, by: PropertyChange): Outcome {
  const property = propertyFor(turn, team, id);
  if (!property) return failed(team, 'assign_unknown_error');
  applyChanges(turn, [[property, by]]);
  const shown = property.propertyType === 'boolean' ? mark(currentValue(property) === true) : undefined;
  const message = newValue(team, property, shown);
  return passes(message, { display: isTold(property) });
}

export const changeProperty = ({ turn, team, action, settings: { operator, value } }: Step): Outcome =>
  change(turn, team, action.property, { operator, value } as PropertyChange);

/** Gives the points that a game leader awards with an approval; the team is always told. */
export function awardProperty(turn: Turn, team: Team, id: string | undefined, value: number): Outcome {
  const property = propertyFor(turn, team, id);
  if (!property) return failed(team, 'assign_unknown_error');
  applyChanges(turn, [[property, { operator: 'sum', value }]]);
  return passes(newValue(team, property), { display: true });
}

/** Milliseconds, so that the notices of a quiz follow the one of its answer. */
const noticeDelay = 500;

/** Makes an action's changes of quiz properties, each with a notice of its own. */
export function changeQuizProperties({ turn, team, entry, batch }: Step): void {
  const trigger = triggerFor(turn, team, triggerIdOf(entry.eventId));
  const changes = batch.flatMap(({ genericProperties }) => Object.entries(quizChangesOf(genericProperties, trigger)));
  for (const [id, by] of changes) {
    const { code, message, type } = change(turn, team, id, by);
    const property = propertyFor(turn, team, id);
    if (property && !isTold(property)) continue;
    const content = { code, message, type, display: true, success: true };
    turn.effects.push({ do: 'alert', to: team._id, content, delay: noticeDelay });
  }
}

interface Comparison {
  holds(value: PropertyValue, wanted: PropertyValue): boolean;
  passed: TextKey;
  failed: TextKey;
}

const comparisons: Partial<Record<string, Comparison>> = {
  equalTo: {
    holds: (value, wanted) => String(value) === String(wanted),
    passed: 'compare_equal',
    failed: 'compare_not_equal',
  },
  notEqualTo: {
    holds: (value, wanted) => String(value) !== String(wanted),
    passed: 'compare_unequal',
    failed: 'compare_not_unequal',
  },
  greaterThan: {
    holds: (value, wanted) => getCastedValue(value, 'number') > getCastedValue(wanted, 'number'),
    passed: 'compare_greater_than',
    failed: 'compare_not_greater_than',
  },
  smallerThan: {
    holds: (value, wanted) => getCastedValue(value, 'number') < getCastedValue(wanted, 'number'),
    passed: 'compare_smaller_than',
    failed: 'compare_not_smaller_than',
  },
} satisfies Record<CompareOperator, Comparison>;

/** Lets the chain wait until the comparison holds. Where it doesn't, the trigger for errors fires. */
export function checkProperty(step: Step): Outcome {
  const { turn, team, action, settings, isTriedAgain } = step;
  const { operator = '', value: wanted = '' } = settings;
  const text = (key: TextKey) => i18n.__(key, {}, team.teamLanguage);
  const property = propertyFor(turn, team, action.property);
  const comparison = comparisons[operator];
  if (!property) return failed(team, 'assign_unknown_error');

  const name = textFor(team, property.propertyName);
  if (comparison?.holds(currentValue(property), wanted))
    return passes(`${name} ${text(comparison.passed)} ${shownValue(wanted)}`);
  if (isTriedAgain) return outcome({ code: globals.VALIDATION_FAILED });
  fireForError(step);
  if (!comparison) {
    const message = ` ${text('compare_unknown_error')} `;
    return failureFor(team, settings, message, { code: globals.CODE_ERROR, type: 'info', display: false });
  }
  const isExact = operator === 'equalTo' || operator === 'notEqualTo';
  const shown = isExact && property.propertyType === 'boolean' ? mark(stringToBoolean(wanted)) : shownValue(wanted);
  const message = `${name} ${text(comparison.failed)} ${shown}`;
  return failureFor(team, settings, message, { code: globals.VALIDATION_FAILED });
}

/** Gives points to the chosen team or takes them; with a swap, the choosing team gets or pays them. */
export function takeProperty({ turn, team, action, settings }: Step, chosen: Team): Outcome {
  const { operator, value, swap } = settings;
  const theirs = propertyFor(turn, chosen, action.property);
  const own = propertyFor(turn, team, action.property);
  if (!theirs) return failed(team, 'take_target_unknown_error');
  if (swap && !own) return failed(team, 'take_source_unknown_error');

  const isLoss = operator === 'dif';
  const change = { operator, value } as PropertyChange;
  const opposite: PropertyChange = { operator: isLoss ? 'sum' : 'dif', value };
  applyChanges(
    turn,
    swap && own
      ? [
          [theirs, change],
          [own, opposite],
        ]
      : [[theirs, change]],
  );

  const text = (key: TextKey) => i18n.__(key, {}, team.teamLanguage);
  const [sign, oppositeSign] = isLoss ? ['-', '+'] : ['+', '-'];
  const toChosen = `${newValue(team, theirs)} (${sign}${value} ${text('assign_by')} *${asTyped(team.teamName)}*)`;
  const content = { success: true, code: 0, type: 'info', display: true, message: toChosen } as const;
  turn.effects.push({ do: 'alert', to: chosen._id, content });

  const lines = [`${newValue(team, theirs)} (${sign}${value}) ${text('assign_for')} *${asTyped(chosen.teamName)}*`];
  if (swap && own)
    lines.push(`${newValue(team, own)} (${oppositeSign}${value}) ${text('assign_for')} *${asTyped(team.teamName)}*`);
  return passes(lines.join(` <br>\n${' '.repeat(8)}`), { display: isTold(theirs) });
}
