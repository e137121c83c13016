import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { isPerLanguage } from '#core/languages.ts';
import { isActionKind, rulesOf } from '#model/content/action-kinds.ts';
import type { UserAction } from '#model/play/progress.ts';
import { isRecord } from '#platform/shared/filters.ts';

const has = (texts: unknown, language: string): boolean => isRecord(texts) && Boolean(texts[language]);

/** Whether an assignment can be understood in a language: a question as a whole, a message by any word or picture. */
function isWrittenIn(action: UserAction, language: string): boolean {
  const { actionType, title, message, pages = [] } = action;
  const required = (isActionKind(actionType) && rulesOf(actionType).requiredTexts) || [];
  // Phones don't have the right answers, so the other required texts tell.
  const asked = required.map(name => Reflect.get(action, name)).filter(texts => texts !== undefined);
  if (asked.length) return asked.every(texts => has(texts, language));
  const media = [action, ...pages].flatMap(({ image, images, sound, video }) => [image, images, sound, video]);
  const shown = media.filter(medium => medium && isPerLanguage(medium));
  return [title, message, ...pages.flatMap(page => [page.title, page.message]), ...shown].some(one =>
    has(one, language),
  );
}

/**
 * The language in which players read an assignment: their own, or one in which it is written when nobody has translated
 * it. A question without its words and answers would be the end of their game.
 */
export function languageOfAssignment(action: UserAction, own = i18n.getLanguage() ?? ''): string {
  const written = [own, ...globals.AVAILABLE_LANGUAGES].find(language => isWrittenIn(action, language));
  return written ?? own;
}
