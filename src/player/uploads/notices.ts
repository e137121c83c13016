import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Marked, TextKey } from '#core/i18n/keys.ts';
import { Groups } from '#model/places/groups.ts';
import { currentPage } from '#ui/navigation.ts';
import { noticeLater } from '#ui/notices.ts';
import { gameTheme } from '../game-theme.ts';

type Kind = 'error' | 'info';

/** Tells players the outcome of an answer, wherever in the game they are by then. */
export function tellText(message: Marked, type: Kind, milliseconds: number = globals.ALERT_INTERVAL): void {
  const group = Groups.live.findOne(currentPage().params._id);
  noticeLater(message, milliseconds, type, { theme: group && gameTheme(group), type, message });
}

export const tell = (key: TextKey, type: Kind = 'error', milliseconds?: number): void =>
  tellText(i18n.markup(key), type, milliseconds);
