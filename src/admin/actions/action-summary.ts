import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { type Texts, translatePrioritized } from '#core/languages.ts';
import type { Action, ActionKind, ActionSettings } from '#model/content/actions.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { getEventById, getProperties } from './editing-level.ts';
import { getOperator, valueText } from './operator-words.ts';

export const captionOfKind = (kind: ActionKind): string => i18n.__(`admin_gametype_actions_${kind}`);
export const captionOf = ({ actionType }: Action): string => captionOfKind(actionType);

/** A text in the language that is edited, or in another one that has it. */
export const read = (texts: Texts | undefined): string =>
  texts?.[clientState.get(editingLang) ?? ''] || translatePrioritized(texts);

type Words = readonly [on: readonly TextKey[], off: readonly TextKey[]];
const visibility: Words = [['admin_visible'], ['admin_invisible']];
const activity: Words = [['admin_active'], ['admin_inactive']];
const both: Words = [
  ['admin_active', 'admin_visible'],
  ['admin_inactive', 'admin_invisible'],
];

/** The words for on and off, by the kinds that switch something. */
const states: Partial<Record<ActionKind, Words>> = {
  changelatlngvisible: visibility,
  changelatlngcompass: visibility,
  changeuserbuttonvisible: visibility,
  changelatlngactive: activity,
  changeuserbuttonactive: activity,
  changelatlngactivevisible: both,
  changeuserbuttonactivevisible: both,
  changemapoverlay: visibility,
  changemapgpx: visibility,
  changeothersvisible: visibility,
  changeteamvisible: visibility,
  changeshowhighscores: visibility,
};

/** The word for on or off in an action of this kind. */
export function stateText(kind: ActionKind, isOn: boolean | undefined): string {
  const [on, off] = states[kind] ?? [[], []];
  return (isOn ? on : off).map(key => i18n.__(key)).join(' / ');
}

/** The word for the state that the action brings. */
const getValue = ({ actionType, genericProperties: { value, visible } }: Action): string =>
  stateText(actionType, Boolean(value ?? visible));

/** The first text of an assignment or message. */
const firstText = ({ title, question, message, pages }: ActionSettings): string =>
  [question, title, message, ...(pages ?? []).flatMap(page => [page.title, page.message])].map(read).find(Boolean) ??
  '';

/** The action in a few words, beside its kind: what its author chose and wrote. */
export function actionSummary(action: Action): string {
  const { property: propertyId, targetEventId, genericProperties: settings } = action;
  const property = getProperties().find(({ _id }) => _id === propertyId);
  const { operator, value } = settings;
  const change = property && `${read(property.propertyName)}${getOperator(operator)}${valueText(value)}`;
  const target = read(getEventById(targetEventId)?.eventName);
  return [change, target, getValue(action), firstText(settings)].filter(Boolean).join(' · ');
}
