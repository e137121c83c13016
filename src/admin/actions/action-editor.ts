import { createContext, type RefObject, use, useEffect, useRef } from 'react';
import type { OfficeForm } from '#admin/ui/office-form.ts';
import type { Texts } from '#core/languages.ts';
import type { ActionHome } from '#model/content/action-home.ts';
import type { Action, ActionKind } from '#model/content/actions.ts';
import type { Trigger } from '#model/content/triggers.ts';
import type { ActionValues, PlaceOf } from './action-values.ts';

/** The form of one action, as its fields see it. */
export interface ActionEditor {
  kind: ActionKind;
  /** Where the action lives, also when the page edits another game while a file is on its way. */
  home: ActionHome;
  /** The stored action; absent while a new one is made. */
  action: Action | undefined;
  /** The trigger to which the action belongs, at the level that is edited. */
  trigger: Trigger | undefined;
  form: OfficeForm<ActionValues>;
  isReadOnly: boolean;
  /** A Location or a group is edited: what its game type links together stays as it is. */
  rollOutMode: boolean;
  /** The faults in the fields that show now, by their paths. */
  faults: Map<string, RefObject<Fault>>;
  /** Texts were written that aren't saved yet. */
  stateChanged(): boolean;
  /**
   * Stores the form as it stands, without looking for faults: before media change, for example. While another save runs
   * it waits for its turn.
   */
  save(): Promise<boolean>;
  /** Before the stored action is used elsewhere: asks to save what the form has changed, and gives whether nothing waits. */
  saveFirst(): Promise<boolean>;
}

export type Fault = string | false | undefined;

export const ActionEditorContext = createContext<ActionEditor | undefined>(undefined);

export function useActionEditor(): ActionEditor {
  const editor = use(ActionEditorContext);
  if (!editor) throw new Error('This field stands outside the form of an action.');
  return editor;
}

/**
 * Binds a field to the form. `fault` says what is wrong with its value: people see it when they save, and only while
 * the field is there.
 */
export function useField(path: keyof ActionValues | PlaceOf<string | number | boolean | Texts>, fault?: Fault) {
  const { form, faults, isReadOnly } = useActionEditor();
  const latest = useRef<Fault>(fault);
  latest.current = fault;
  useEffect(() => {
    faults.set(path, latest);
    return () => void faults.delete(path);
  }, [faults, path]);
  return { ...form.getInputProps(path), disabled: isReadOnly };
}
