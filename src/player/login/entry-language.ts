import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { languageOf } from '#core/i18n/text-languages.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { currentPage } from '#ui/navigation.ts';

/** Before anybody is signed in, a page speaks the language of the link that led there, else the browser's. */
export function chooseEntryLanguage(): void {
  const wishes = [currentPage().query.lang, languageOf(navigator.language)];
  const offered = wishes.find(wish => wish && globals.AVAILABLE_LANGUAGES.includes(wish));
  i18n.setLanguage(offered ?? publicSettings().DEFAULT_LANG);
}
