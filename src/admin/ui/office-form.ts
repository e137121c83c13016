import {
  type GetInputPropsOptions,
  type GetInputPropsReturnType,
  type UseFormInput,
  type UseFormReturnType,
  useForm,
} from '@mantine/form';
import { compareStructural } from 'mobx';
import { useEffect, useRef, useState } from 'react';
import { merged } from '#core/merging.ts';
import { filled, withEach } from '#core/values.ts';
import {
  type Draft,
  dropDraft,
  type FileChoice,
  type Files,
  hasDraft,
  isOfOtherTab,
  keepDraft,
  keepLostDraft,
  readDraft,
} from './drafts.ts';

/** A copy that may be written into; files and dates stay the ones that they are. */
const owned = <Values>(values: Values): Values => withEach(values, value => value);

/** The form writes into its values, at any depth, and those of the replica are frozen. */
const takeOver = (values: object) => void Object.assign(values, owned(values));

/** Whether typed values say something new: a field that was opened and left empty doesn't. */
const differs = (typed: object, before: object): boolean => !compareStructural(filled(typed), filled(before));

const isAnyChosen = (files: Files): boolean => Object.values(files).some(Boolean);

interface OfficeFormInput<Values> extends Pick<UseFormInput<Values>, 'name' | 'validate'> {
  /**
   * The record that the form edits, by a name that no other form has: its id, for example. Under it unsaved values stay
   * until the form is there again. Nothing (null) where that must not be: a password, or a mere choice.
   */
  about: string | null;
  /** The values of the record that is edited, as it is now; or those with which a new one begins. */
  stored: Values;
  /** Whether a draft is no work of an author's, so that the form begins without it. */
  isVoid?(draft: Draft<Values>): boolean;
  /** A save is under way. Until it ends the form follows nothing, so that a refused one takes nothing back. */
  isBusy: boolean;
}

/** The name of a value, or a place within it. */
type FieldOf<Values> = (keyof Values & string) | `${keyof Values & string}.${string}`;

export interface OfficeForm<Values> extends Omit<UseFormReturnType<Values>, 'getInputProps'> {
  /** Binds a field to its value: any other name would be typed into, and never saved. */
  getInputProps(path: FieldOf<Values>, options?: GetInputPropsOptions): GetInputPropsReturnType;
  /** Files that go out with the next save, each by the name of its field. */
  files: Files;
  /** Binds the field of a file. Where it has the name of a value, a choice clears that one's error. */
  getFileProps(field: string): { chosen: FileChoice; onChange(choice: FileChoice): void };
  /** The stored values from which the form began. A save sends them, too, so that it takes nothing from others. */
  valuesBefore(): Values;
  /**
   * Tells the form that a save went well, with the values that it sent: from then on these count as stored, and so do
   * the files of that time. Values that were typed or chosen since then stay unsaved. Those of a new record belong to
   * what was made of it: `made` is the name that its own form has.
   */
  acknowledge(sent: Values, made?: string): void;
  /** The form has typed or chosen values that aren't saved. */
  isUnsaved: boolean;
  /** Throws unsaved values away. */
  discard(): void;
}

/**
 * Holds the values that an author edits: every form of the office keeps them here. They are the form's own, wherever
 * they come from. While it is open they follow their record: typed ones stay, and the rest takes the new values. When
 * the form is left and opened again, unsaved values are there again.
 */
export function useOfficeForm<Values extends object>(input: OfficeFormInput<Values>): OfficeForm<Values> {
  const { about, stored, isBusy, isVoid, ...options } = input;
  const [draft] = useState(() => {
    const kept = about === null ? undefined : readDraft<Values>(about);
    return kept && isVoid?.(kept) ? undefined : kept;
  });
  const [initialValues] = useState(() => owned(draft ? merged(draft.typed, draft.before, stored) : stored));
  const form = useForm({ ...options, initialValues, onValuesChange: takeOver } as UseFormInput<Values>);
  const before = useRef(stored);
  const madeAs = useRef<string>(undefined);
  const [files, setFiles] = useState<Files>(draft?.files ?? {});
  useEffect(() => {
    if (!isBusy && !compareStructural(before.current, stored)) {
      form.setValues(merged(form.getValues(), before.current, stored));
      before.current = stored;
    }
    if (about === null) return;
    const typed = form.getValues();
    const isUnsaved = differs(typed, before.current) || isAnyChosen(files);
    const name = madeAs.current ?? about;
    if (!isUnsaved) return dropDraft(name);
    keepDraft(name, { typed: owned(typed), before: before.current }, files);
    const keep = () => keepLostDraft(name);
    addEventListener('pagehide', keep);
    return () => removeEventListener('pagehide', keep);
  });
  const acknowledge = (sent: Values, made?: string) => {
    before.current = sent;
    const chosenSince = (chosen: Files) =>
      Object.fromEntries(Object.entries(chosen).filter(([field, choice]) => choice !== files[field]));
    setFiles(chosenSince);
    if (about === null) return;
    madeAs.current = made;
    if (isOfOtherTab(about)) return;
    // The form may be gone, or be open anew: the draft has the latest values.
    const latest = readDraft<Values>(about) ?? { typed: form.getValues(), files: {} };
    const remaining = chosenSince(latest.files);
    if (made) dropDraft(about);
    if (differs(latest.typed, sent) || isAnyChosen(remaining)) {
      keepDraft(made ?? about, { typed: owned(latest.typed), before: sent }, remaining);
    } else dropDraft(about);
  };
  const discard = () => {
    form.setValues(merged(form.getValues(), form.getValues(), stored));
    form.clearErrors();
    before.current = stored;
    setFiles({});
  };
  const getFileProps = (field: string) => ({
    chosen: files[field],
    onChange: (choice: FileChoice) => {
      setFiles(current => ({ ...current, [field]: choice }));
      form.clearFieldError(field);
    },
  });
  const onSubmit: typeof form.onSubmit = (save, refuse) => event => {
    const fields = [...((event?.currentTarget as HTMLFormElement | undefined)?.elements ?? [])] as HTMLInputElement[];
    const send: typeof save = (values, submitted) => {
      // A field that can't read its text has told the browser so.
      const unreadable = fields.find(({ validity }) => validity?.customError);
      if (unreadable) unreadable.focus();
      else save(values, submitted);
    };
    form.onSubmit(send, refuse)(event);
  };
  return {
    ...form,
    onSubmit,
    files,
    getFileProps,
    valuesBefore: () => before.current,
    acknowledge,
    isUnsaved: about !== null && hasDraft(about),
    discard,
  };
}
