import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { openableAddress } from '#core/addresses.ts';
import { applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import { mediaObjTranslate } from '#core/languages.ts';
import type { ThemeFields } from '#core/theme.ts';
import type { FileInfo } from '#model/content/media.ts';
import { markupOf } from '#model/play/message-text.ts';
import type { Message } from '#model/play/messages.ts';
import { Teams } from '#model/play/teams.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Icon } from '../icon.tsx';
import { ShownScenes } from '../scenes/shown-scenes.tsx';
import { SentPicture } from '../sent-picture.tsx';
import { UnseenText } from '../unseen-text.tsx';
import { VideoPlayer } from '../video-embeds.tsx';

/** The text of a message that is a picture alone. */
const photoSign = '🖼';

/** Storages outside may keep small copies of their pictures; the server's own folder has none. */
function smallCopyOf({ baseUrl, path, url }: FileInfo): string | undefined {
  const base = baseUrl && URL.canParse(baseUrl, location.href) ? new URL(baseUrl, location.href) : undefined;
  return base && base.origin !== location.origin && path ? `${baseUrl}thumbnails/${path}` : url;
}

const Picture = observer(({ image, enlarge }: { image: FileInfo; enlarge(url: string): void }) => {
  const [failed, setFailed] = useState(false);
  const { url } = image;
  if (!url) return null;
  return (
    <button type="button" className="picture" onClick={() => enlarge(url)}>
      <SentPicture
        src={failed ? url : smallCopyOf(image)}
        alt={i18n.__('player_picture_enlarge')}
        onError={() => setFailed(true)}
      />
    </button>
  );
});

interface ChatMessageProps {
  message: Message;
  /** Sent by the reader's own side. */
  sent: boolean;
  /** The message before it is from the other side. */
  first: boolean;
  theme: ThemeFields;
  enlargeCallback(url: string): void;
}

/** One message of a conversation, in the colours of an older theme. */
export const ChatMessage = observer(({ message, sent, first, theme, enlargeCallback }: ChatMessageProps) => {
  const { createdAt } = message;
  const language = i18n.getLanguage() ?? '';
  const video = mediaObjTranslate(message.video, language);
  const isFilm = video?.videoType === 'embed' && !!video.videoId && !!video.videoProvider;
  const image = message.video ? undefined : mediaObjTranslate(message.image, language);
  const ar = mediaObjTranslate(message.ar || undefined, language);
  const linkText = message.linkText?.[language];
  const address = openableAddress(message.linkUrl?.[language]);
  const colours = sent
    ? inColours(theme, 'chatMessageSent', 'textChatMessageSent')
    : inColours(theme, 'chatMessageReceived', 'textChatMessageReceived');
  const team = message.from === 'host' ? undefined : Teams.live.findOne(message.from.teamId);
  return (
    <li
      className={`chatMessage ${sent ? 'sent' : 'received'} ${first ? 'first' : ''}`}
      aria-live={sent ? 'off' : undefined}
    >
      {team && <UnseenText>{`${team.teamName}: `}</UnseenText>}
      <div className={`bubble ${isFilm ? 'video' : ''} ${colours}`}>
        {isFilm && <VideoPlayer provider={video.videoProvider} id={video.videoId} />}
        {image && <Picture image={image} enlarge={enlargeCallback} />}
        {message.message !== photoSign && <p>{parseMarkdown(markupOf(message))}</p>}
        {linkText && address && (
          <button
            type="button"
            className={`link ${inColours(theme, 'buttonTertiary', 'textButtonTertiary')}`}
            onClick={() => phone.openOutside(address)}
          >
            {linkText}
            <Icon name="next" />
          </button>
        )}
        {ar?.augmentationType && ar.augmentationUrl && <ShownScenes ar={ar} theme={theme.newTheme} />}
        <time className={`time ${applyText(sent ? theme.textTimestampSent : theme.textTimestampReceived)}`}>
          {createdAt.toTimeString().slice(0, 5)}
        </time>
      </div>
    </li>
  );
});
