import type { ComponentType } from 'react';
import type { Action } from '#model/content/actions.ts';

interface ActionParts {
  /** An action in one line. */
  Summary?: ComponentType<{ action: Action }>;
  /** Edits the copy of an action that a Location or a group has. */
  CopyEditor?: ComponentType<{ action: Action }>;
}

/** What lists of actions show, wherever they stand. */
export const actionParts: ActionParts = {};
