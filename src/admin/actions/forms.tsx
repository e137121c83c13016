import type { ReactNode } from 'react';
import type { ActionKind } from '#model/content/actions.ts';
import { gameForms } from './game-forms.tsx';
import { mapForms } from './map-forms.tsx';
import { messageForms } from './message-forms.tsx';
import { propertyForms } from './property-forms.tsx';
import { questionForms } from './question-forms.tsx';
import { triggerForms } from './trigger-forms.tsx';

/**
 * The fields of each kind of action, from top to bottom. Simple ones are `TextsField`, `Flag`, `Choice` and `TypedField`
 * under the name of their setting; a field with rules of its own finds the form by `useActionEditor` and `useField`.
 * The frame around them has the kind, the languages and the buttons, and a save sends the settings that
 * `action-kinds.ts` lists for the kind.
 */
export const forms: Record<ActionKind, ReactNode> = {
  ...propertyForms,
  ...questionForms,
  ...messageForms,
  ...triggerForms,
  ...mapForms,
  ...gameForms,
};
