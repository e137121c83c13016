/*
 * Lets an author choose a property and say how an action compares or changes it. The parts share
 * the one form of useActionEditor and hand each other nothing: the property chosen in
 * PropertySelect decides, by its type, which operators Comparison and Change offer and which field
 * Value shows. A choice of property also writes an operator and a value that fit its type, so the
 * parts below never start from those of the property before. The last object joins the parts into
 * a form for each of two kinds, and the form of takeproperty borrows three of them.
 */
import { Alert, Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { rulesOf } from '#model/content/action-kinds.ts';
import type { ActionKind } from '#model/content/actions.ts';
import { useActionEditor, useField } from './action-editor.ts';
import { read } from './action-summary.ts';
import { getProperties } from './editing-level.ts';
import { ErrorMessage } from './error-message.tsx';
import { Choice, type Option, TypedField, yesOrNo } from './fields.tsx';
import { propertiesFor, startWith } from './new-action.ts';

/** The type of the property on which the form works; none while there is no property. */
function usePropertyType() {
  // A property that has been removed gives undefined too, just like none chosen. Value then shows
  // nothing, and the operators fall back to the short lists.
  const { form } = useActionEditor();
  return getProperties().find(({ _id }) => _id === form.values.property)?.propertyType;
}

/** The property of an action, which is chosen once: a stored action keeps it. */
export const PropertySelect = observer(() => {
  const { action, kind, form } = useActionEditor();
  // This text is for a game that has properties, but none on which the kind can work.
  const unfit =
    rulesOf(kind).property === 'numbers of teams'
      ? 'admin_gametype_actions_property_missing_team'
      : 'admin_gametype_actions_property_missing';
  const missing = getProperties().length ? unfit : 'admin_gametype_actions_property_none';
  // A stored action only shows its property in a disabled list, so it looks among all of them; a
  // new one may choose only what suits its kind.
  const offered = action ? getProperties() : propertiesFor(kind);
  // Another author may have removed it since the form was begun.
  const isGone = !action && !offered.some(({ _id }) => _id === form.values.property);
  // With an empty list the form holds no property either, so a new action shows at once why there
  // is nothing to choose.
  const fault = offered.length ? 'admin_gametype_actions_error_gone' : missing;
  const { value, disabled, ...field } = useField('property', isGone && i18n.__(fault));
  // An empty choice is null, because undefined would leave the Select to keep a value of its own.
  // A change sets three fields together: a number starts with sum and an empty value, a yes-or-no
  // property with assignValue and true.
  return (
    <Select
      {...field}
      label={i18n.__('admin_gametype_actions_property')}
      required
      disabled={disabled || !!action}
      allowDeselect={false}
      nothingFoundMessage={offered.length ? undefined : i18n.__(missing)}
      data={offered.map(property => ({
        value: property._id,
        label: read(property.propertyName),
      }))}
      value={isGone ? null : (value ?? null)}
      onChange={id =>
        form.setValues(
          startWith(
            kind,
            offered.find(({ _id }) => _id === id),
          ),
        )
      }
    />
  );
});

const equal: readonly Option[] = [
  ['equalTo', 'admin_gametype_actions_check_equal_to'],
  ['notEqualTo', 'admin_gametype_actions_check_not_equal_to'],
];
/**
 * Only numbers have an order, so greater and smaller are kept from other types.
 */
const comparisons: readonly Option[] = [
  ...equal,
  ['greaterThan', 'admin_gametype_actions_check_greater_than'],
  ['smallerThan', 'admin_gametype_actions_check_smaller_than'],
];
const assignment: readonly Option[] = [['assignValue', 'admin_gametype_actions_change_operator_equals']];
/**
 * The names have to include what startWith sets for a number, which is sum; for other types that
 * is assignValue, the one entry of the list above.
 */
const calculations: readonly Option[] = [
  ['sum', 'admin_gametype_actions_change_operator_sum'],
  ['dif', 'admin_gametype_actions_change_operator_dif'],
  ...assignment,
  ['product', 'admin_gametype_actions_change_operator_product'],
  ['divide', 'admin_gametype_actions_change_operator_divide'],
];

const Comparison = observer(() => (
  <Choice
    name="operator"
    label="admin_gametype_actions_check_comparison"
    required
    options={usePropertyType() === 'number' ? comparisons : equal}
  />
));

export const Change = observer(() => (
  <Choice
    name="operator"
    label="admin_gametype_actions_changetype"
    required
    options={usePropertyType() === 'number' ? calculations : assignment}
  />
));

/** The value with which the property is compared, or by which it is changed. */
export const Value = observer(() => {
  const { kind, form } = useActionEditor();
  const type = usePropertyType();
  // Without a type there is no telling which field fits.
  if (!type) return null;
  if (type === 'boolean') return <Choice name="value" label="admin_value" required options={yesOrNo} />;
  const isCheck = kind === 'checkproperty';
  const { operator, value } = form.values;
  // The value may be a number, a text or a boolean, so it is compared as text: "0", "-00" and " +0
  // " are refused, "10" and an empty field are not.
  const dividesByZero = type === 'number' && operator === 'divide' && /^[+-]?0+$/.test(String(value).trim());
  const numberError = dividesByZero ? 'admin_error_divide_by_zero' : 'admin_error_numeric';
  return (
    <TypedField
      name="value"
      label="admin_value"
      required
      pattern={type === 'number' ? 'integer' : isCheck ? 'alpha_numeric' : undefined}
      isRefused={dividesByZero}
      error={type === 'number' ? numberError : isCheck ? 'admin_error_string' : 'admin_error_value'}
      maxLength={isCheck ? undefined : 25}
    />
  );
});

/**
 * In quiz mode a notice takes the place of the whole form. An action without a trigger gets the
 * form.
 */
const Check = observer(() => {
  const { trigger } = useActionEditor();
  return trigger?.genericProperties.eventQuizMode ? (
    <Alert color="yellow">{fixed.noCheckInQuizMode}</Alert>
  ) : (
    <>
      <PropertySelect />
      <Comparison />
      <Value />
      <ErrorMessage />
    </>
  );
});

export const propertyForms = {
  changeproperty: (
    <>
      <PropertySelect />
      <Change />
      <Value />
    </>
  ),
  checkproperty: <Check />,
} satisfies Partial<Record<ActionKind, ReactNode>>;
