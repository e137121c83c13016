import { i18n } from '#core/i18n/i18n.ts';
import type { Texts } from '#core/languages.ts';

/** What an author wrote, in the language that the console speaks; empty where that has no text. */
export const ownText = (texts: Texts | undefined): string => texts?.[i18n.getLanguage() ?? 'en'] ?? '';
