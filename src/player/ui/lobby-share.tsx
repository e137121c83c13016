import './lobby-share.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { Texts } from '#core/languages.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { anyText } from '#ui/own-text.ts';
import { useLobbyLink } from '#ui/player-links.ts';
import { Button } from './button.tsx';
import { inform } from './dialogs.tsx';

interface LobbyShareProps {
  lobbyCode: string;
  /** The game's name. */
  name: Texts;
}

/** Invites friends into a visitors' game. */
export const LobbyShare = observer(({ lobbyCode, name }: LobbyShareProps) => {
  const url = useLobbyLink(lobbyCode);
  const share = () => {
    const title = i18n.__('player_settings_share_title', { name: anyText(name) });
    const text = i18n.__('player_settings_share_text', { code: lobbyCode });
    if (phone.share) return phone.share({ title, text, url }).catch(reason => console.warn(reason));
    return inform(
      i18n.__('new_player_onboarding_invite_friends'),
      <div className="lobbyInvitation">
        <p>{i18n.__('player_settings_share_fallback')}</p>
        <p className="link">{url}</p>
        <p className="code">{lobbyCode}</p>
      </div>,
    );
  };
  return (
    <Button kind="secondary" icon="share" className="shareButton" onClick={share}>
      {i18n.__('new_player_onboarding_invite_friends')}
    </Button>
  );
});
