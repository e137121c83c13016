import { i18n } from '#core/i18n/i18n.ts';
import { type Texts, translatePrioritized } from '#core/languages.ts';

/** An author's text in the language of the interface; empty where that has none. */
export const ownText = (texts: Texts | undefined): string => texts?.[i18n.getLanguage() ?? 'en'] ?? '';

/** An author's text that has to be there, such as a name: in another language where this one lacks it. */
export const anyText = (texts: Texts | undefined): string => ownText(texts) || translatePrioritized(texts);
