import { i18n } from '#core/i18n/i18n.ts';
import type { TextArguments, TextKey } from '#core/i18n/keys.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { useTheme } from './theme.ts';

/** Looks texts up in the words that the game's theme has of its own, where it has some. */
export function useWording(): <Key extends TextKey>(key: Key, ...values: TextArguments<Key>) => string {
  const themeId = useTheme()?._id;
  const { themes, stringPrefix } = publicSettings().exceptionThemes?.settings ?? {};
  const prefix = (themeId && themes?.includes(themeId) && stringPrefix) || '';
  return (key, ...values) => i18n.variant(prefix, key, ...values);
}
