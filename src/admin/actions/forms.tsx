import type { ReactNode } from 'react';
import type { ActionKind } from '#model/content/actions.ts';
import { propertyForms } from './property-forms.tsx';
import { questionForms } from './question-forms.tsx';

/**
 * The fields of each kind of action, from top to bottom. Simple ones are `TextsField`, `Flag`, `Choice` and `TypedField`
 * under the name of their setting; a field with rules of its own finds the form by `useActionEditor` and `useField`.
 * The frame around them has the kind, the languages and the buttons, and a save sends the settings that
 * `action-kinds.ts` lists for the kind.
 */
export const forms: Partial<Record<ActionKind, ReactNode>> = {
  ...propertyForms,
  ...questionForms,
};
