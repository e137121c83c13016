import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { Groups } from '#model/places/groups.ts';
import { currentPage } from '#ui/navigation.ts';
import { noticeLater } from '#ui/notices.ts';
import { gameTheme } from '../game-theme.ts';

/** Tells players what became of their photo or video, wherever in the game they are by then. */
export function tell(
  key: TextKey,
  type: 'error' | 'info' = 'error',
  milliseconds: number = globals.ALERT_INTERVAL,
): void {
  const group = Groups.live.findOne(currentPage().params._id);
  const message = i18n.__(key);
  noticeLater(message, milliseconds, type, { theme: group && gameTheme(group), type, message });
}
