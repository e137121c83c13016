/*
 * Shows the messages of a conversation as bubbles. The bubble itself knows only side, time and
 * content, so it also serves for messages that have no record yet. For a recorded message the
 * second component works out the side and the media in the player's language, and fills a bubble
 * with film, pictures, text, extras and sound, in that order.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { timeOfDay } from '#core/time.ts';
import { markupOf } from '#model/play/message-text.ts';
import type { Message } from '#model/play/messages.ts';
import { Icon } from '#ui/icon.tsx';
import { UnseenText } from '#ui/unseen-text.tsx';
import { VideoPlayer } from '#ui/video-embeds.tsx';
import { shownMedia } from '../assignments/assignment-content.ts';
import { usePlay } from '../play/play.ts';
import { Extras } from '../ui/extras.tsx';
import { Gallery } from '../ui/gallery.tsx';
import { SoundPlayer } from '../ui/sound-player.tsx';
import { useTheme } from '../ui/theme.ts';

/** The text of a message that is a picture alone. */
const photoSign = '🖼';

interface BubbleProps {
  side: 'sent' | 'received';
  /** The message before it is from the other side. */
  first: boolean;
  /** When the message came, by the phone's own clock; one that hasn't left yet has no time. */
  createdAt?: Date;
  /**
   * Goes to the inner bubble, not to the list item, which takes its classes from `side` and
   * `first`.
   */
  className?: string;
  children: ReactNode;
}

export const Bubble = observer(({ side, first, createdAt, className = '', children }: BubbleProps) => {
  const theme = useTheme();
  const { teamName } = usePlay().team;
  // The side decides more than the look: a sent message names its team in the unseen text and
  // turns live announcements off, while a received one keeps whatever the list around it sets.
  const isSent = side === 'sent';
  const look = isSent ? themeProvider.chatSent : themeProvider.chatReceived;
  return (
    <li className={`chatMessage ${side} ${first ? 'first' : ''}`} aria-live={isSent ? 'off' : undefined}>
      {isSent && <UnseenText>{`${teamName}: `}</UnseenText>}
      <div className={`bubble ${className}`} style={look(theme)}>
        {children}
      </div>
      <span className="time" style={themeProvider.chatTimestamp(theme)}>
        {createdAt ? timeOfDay(createdAt) : <Icon name="clock" label={i18n.__('loading')} />}
      </span>
    </li>
  );
});

/** One message of the conversation between a team and its game leader. */
export const ChatMessage = observer(({ message, first }: { message: Message; first: boolean }) => {
  const { type, createdAt, linkText, linkUrl } = message;
  // Every type other than this one counts as received.
  const isSent = type === 'TeamToHost';
  const language = i18n.getLanguage() ?? '';
  const { video, images, soundUrl, scenes } = shownMedia(message, language);
  // Only an embedded video gets a player and the wider `video` class; one of another type shows
  // nothing here.
  const isFilm = video?.videoType === 'embed';
  // A message whose text is exactly the photo sign gets no paragraph, since its picture says it
  // all; the sign within a longer text is shown with it.
  return (
    <Bubble side={isSent ? 'sent' : 'received'} first={first} createdAt={createdAt} className={isFilm ? 'video' : ''}>
      {isFilm && <VideoPlayer provider={video.videoProvider} id={video.videoId} />}
      {images.length > 0 && (
        <div className="pictures">
          <Gallery images={images} />
        </div>
      )}
      {message.message !== photoSign && <p>{parseMarkdown(markupOf(message))}</p>}
      <Extras linkText={linkText?.[language]} linkUrl={linkUrl?.[language]} scenes={scenes} />
      {soundUrl && <SoundPlayer streamUrl={soundUrl} />}
    </Bubble>
  );
});
