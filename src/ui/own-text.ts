import { i18n } from '#core/i18n/i18n.ts';
import { type Texts, translatePrioritized } from '#core/languages.ts';

/** What an author wrote, in the language of the interface; empty where that has no text. */
export const ownText = (texts: Texts | undefined): string => texts?.[i18n.getLanguage() ?? 'en'] ?? '';

/** The same for what has to have a name: in another language where this one lacks it. */
export const anyText = (texts: Texts | undefined): string => ownText(texts) || translatePrioritized(texts);
