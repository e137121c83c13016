import './conversation.css';
import './older-chat.css';
import { observer } from 'mobx-react-lite';
import type { FormEvent } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ThemeFields } from '#core/theme.ts';
import type { Address, MessageType } from '#model/play/messages.ts';
import { Teams } from '#model/play/teams.ts';
import { clientState } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Icon } from '../icon.tsx';
import { useGrowingField } from '../use-growing-field.ts';
import { type PhotoCallbacks, PhotoPicker } from './photo-picker.tsx';
import { draftMessage, sendMessage } from './waiting-messages.ts';

/** The game leaders, a team, or "game" for every team. */
export type Recipient = 'host' | { teamId: string; groupId?: string; teamName?: string };

interface ChatComposerProps extends PhotoCallbacks {
  theme: ThemeFields;
  to: Recipient;
  from: Address;
  type?: MessageType;
  /** This is a preview: nothing is sent. */
  demo?: boolean;
  /** Says above the line who gets the message. */
  caption?: boolean;
  /** The name under which an unfinished text is kept: by default the recipient has one. */
  draft?: string;
  /** A text that is on its way to them: it stays in the field until then. */
  sending?: string;
  /** Sends in place of the composer. */
  submitHandler?(text: string): void;
}

function nameOf(to: Recipient, demo: boolean | undefined): string | undefined {
  if (to === 'host') return undefined;
  return to.teamName ?? (demo ? undefined : Teams.live.findOne(to.teamId)?.teamName);
}

/** The line in which messages are written, in the colours of an older theme. */
export const ChatComposer = observer((props: ChatComposerProps) => {
  const { theme, to, from, type, demo, caption, sending, submitHandler, ...more } = props;
  const { draft = to === 'host' ? to : to.teamId, ...photo } = more;
  const kept = draftMessage(draft);
  const message = sending ?? clientState.get(kept);
  const setMessage = (text: string) => clientState.set(kept, text || undefined);
  const field = useGrowingField(message);

  function send(text: string): void {
    const address = to === 'host' ? to : { teamId: to.teamId, groupId: to.groupId ?? '' };
    sendMessage({ from, to: address, type: type ?? 'HostToTeam', message: text });
  }

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!message || sending || (demo && !submitHandler)) return;
    setMessage('');
    if (submitHandler) submitHandler(message);
    else send(message);
  };

  const name = nameOf(to, demo);
  const label = name === undefined ? i18n.__('message') : i18n.__('message_for', { for: name });
  return (
    <div className={`olderComposer ${inColours(theme, 'background', 'text')}`}>
      {caption && <p>{label}</p>}
      <form className="chatComposer" onSubmit={submit}>
        <div className={`input ${inColours(theme, 'chatInput', 'textChatInput')}`}>
          <textarea
            ref={field}
            rows={1}
            autoComplete="off"
            aria-label={label}
            placeholder={label}
            value={message}
            readOnly={!!sending}
            onChange={({ currentTarget }) => setMessage(currentTarget.value)}
          />
          {from === 'host' && !phone.isApp && (
            <PhotoPicker {...photo} theme={theme} teamId={to === 'host' ? undefined : to.teamId} />
          )}
        </div>
        <button
          type="submit"
          className={`send ${inColours(theme, 'buttonPrimary', 'textButtonPrimary')}`}
          disabled={!!sending || !(message || demo)}
        >
          <Icon name="plane" size={24} label={i18n.__('player_chat_send')} />
        </button>
      </form>
    </div>
  );
});
