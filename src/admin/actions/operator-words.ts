import { i18n } from '#core/i18n/i18n.ts';
import type { ActionSettings } from '#model/content/actions.ts';

type Operator = NonNullable<ActionSettings['operator']>;

const words: Record<Operator, () => string> = {
  equalTo: () => ` ${i18n.__('admin_equalto')} `,
  notEqualTo: () => ` ${i18n.__('admin_notequalto')} `,
  greaterThan: () => ` ${i18n.__('admin_greaterthan')} `,
  smallerThan: () => ` ${i18n.__('admin_smallerthan')} `,
  dif: () => ' - ',
  divide: () => ' : ',
  product: () => ' x ',
  assignValue: () => ' = ',
  sum: () => ' + ',
};

/** An operator as it stands between a property and a value. */
export const getOperator = (operator: Operator | undefined): string => (operator ? words[operator]() : 'unknown');

/** The value behind the operator: yes or no are words. */
export const valueText = (value: ActionSettings['value']): string =>
  typeof value === 'boolean' ? i18n.__(value ? 'admin_yes' : 'admin_no').toLowerCase() : String(value ?? '');
