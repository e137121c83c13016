import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { goTo } from '#ui/navigation.ts';
import { ask } from './dialogs.tsx';
import { SignButton } from './sign-button.tsx';

async function leave() {
  const isSure = await ask({
    title: i18n.__('player_logout_confirm_caption'),
    text: i18n.__('player_logout_warning'),
    cancel: i18n.__('player_logout_confirm_cancel'),
    confirm: i18n.__('player_logout_confirm_button'),
  });
  if (isSure) goTo('logout');
}

/** Leaves the game on this phone, after a question. */
export const Logout = observer(({ style }: { style?: CSSProperties }) => (
  <SignButton
    icon="leave"
    label={i18n.__('player_menu_logout_linktext')}
    className="logout"
    style={style}
    onClick={leave}
  />
));
