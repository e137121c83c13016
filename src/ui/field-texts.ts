import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import { type Texts, translatePrioritized } from '#core/languages.ts';
import { trimString } from '#core/texts.ts';
import { clientState } from '#platform/client/page.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { editingLang } from './client-state.ts';

const textsIn = (value: unknown): Texts | undefined => (isRecord(value) ? (value as Texts) : undefined);

/** The per-language text at a dotted path of a record, such as "game.gameName". */
function textsAt(record: object | null | undefined, path: string): Texts | undefined {
  const parts = path.split('.');
  if (parts.length > 3) throw new Error("Not supported translations > 3 '.' dots");
  return textsIn(parts.reduce<unknown>((value, part) => (isRecord(value) ? value[part] : undefined), record));
}

/** A text of a record in the interface language, with its inline marks. */
export const frontEndTranslate = (record: object | null | undefined, path: string): ReactNode =>
  parseMarkdown(textsAt(record, path)?.[i18n.getLanguage() ?? '']);

/** A text of a record in the most preferred language that has one. */
export const frontEndTranslateByPriority = (record: object | null | undefined, path: string): string =>
  translatePrioritized(textsAt(record, path));

/** A text of a record in the language that is being edited; empty where that language has none. */
export function fieldTranslate(record: object | null | undefined, field: string, cut = false, length = 15): string {
  const text = textsAt(record, field)?.[clientState.get(editingLang) ?? i18n.getLanguage() ?? ''] ?? '';
  return cut ? trimString(text, length) : text;
}

export const fieldTranslateByPriority = frontEndTranslateByPriority;

/** The texts in an open editor: by language for each field, and the pages of a paged message. */
export interface EditorTexts {
  readonly pages?: readonly object[];
  readonly [field: string]: unknown;
}

/** The text in an editor's field, or in a field of one page, in the language that is being edited. */
export function inputFieldTranslate(editor: EditorTexts, field: string, page?: number | null): string | undefined {
  const holder = Number.isFinite(page) && Number(page) >= 0 ? editor.pages?.[Number(page)] : editor;
  return textsAt(holder, field)?.[clientState.get(editingLang) ?? ''];
}
