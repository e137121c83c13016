import { i18n } from '#core/i18n/i18n.ts';
import { ask } from '#ui/kit/dialogs.tsx';
import { goTo } from '#ui/navigation.ts';

/** Signs the game leader out, after a question. */
export async function logOut(): Promise<void> {
  const isSure = await ask({
    kind: 'warning',
    title: i18n.__('player_logout_confirm_caption'),
    text: i18n.__('gameleader_logout_confirm_text'),
    cancel: i18n.__('player_logout_confirm_cancel'),
    confirm: i18n.__('player_logout_confirm_button'),
  });
  if (isSure) goTo('logout');
}
