import { escapeHtml } from '#platform/shared/escape-html.ts';
import type { Marked } from './i18n/keys.ts';

/** People's own words for a text that is read with its markup: they show as they were typed, with their * and _. */
export const asTyped = (text: string): Marked =>
  escapeHtml(text).replace(/[*_$~]/g, mark => `&#${mark.charCodeAt(0)};`) as Marked;
