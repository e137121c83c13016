import './older-chat.css';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { applyStroke, applyText } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ThemeFields } from '#core/theme.ts';
import type { Address, Message, MessageType } from '#model/play/messages.ts';
import { Loading } from '../loading.tsx';
import { PictureLayer } from '../picture-layer.tsx';
import { ChatComposer, type Recipient } from './chat-composer.tsx';
import { ChatMessage } from './chat-message.tsx';
import { Conversation } from './conversation.tsx';
import type { PhotoCallbacks } from './photo-picker.tsx';
import { useReading } from './read-messages.ts';

interface ChatWithUserProps extends PhotoCallbacks {
  loading: boolean;
  /** The kind of the viewer's own messages. */
  type: MessageType;
  to: Recipient;
  from: Address;
  messages: readonly Message[];
  theme: ThemeFields;
  /** This is a preview: nothing is sent. */
  demo?: boolean;
  /** The viewer can't answer. */
  oneWay?: boolean;
}

/** A conversation in the colours of an older theme, with the line to write in. */
export const ChatWithUser = observer((props: ChatWithUserProps) => {
  const { loading, type, messages, theme, oneWay, ...composer } = props;
  const [largeImage, setLargeImage] = useState<string>();
  useReading(loading ? [] : messages, type);
  if (loading) return <Loading size="small" color={applyStroke(theme.buttonSecondary)} caption={i18n.__('loading')} />;
  const isSent = (place: number) => messages[place]?.type === type;
  return (
    <div className={oneWay ? 'olderChat one-way' : 'olderChat'}>
      <Conversation
        count={messages.length}
        empty={<p className={applyText(theme.text)}>{i18n.__('player_messages_empty_message')}</p>}
      >
        {messages.map((message, i) => (
          <ChatMessage
            key={message._id}
            message={message}
            sent={isSent(i)}
            first={i === 0 || isSent(i) !== isSent(i - 1)}
            theme={theme}
            enlargeCallback={setLargeImage}
          />
        ))}
      </Conversation>
      {!oneWay && <ChatComposer {...composer} type={type} theme={theme} />}
      {largeImage && <PictureLayer url={largeImage} onClose={() => setLargeImage(undefined)} />}
    </div>
  );
});
