/*
 * Joins the messages that have arrived and those still waiting to be sent into one conversation,
 * the waiting ones at the end. Places count through both lists, so that the first bubble of each
 * run can be told across the seam. The field for writing appears only in two-way games, and only
 * on the team's main device.
 */
import './chat-page.css';
import { observer } from 'mobx-react-lite';
import { parseMarkdown } from '#core/inline-marks.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { typedMessage } from '#core/typed-message.ts';
import { Conversation } from '#ui/chat/conversation.tsx';
import { useReading } from '#ui/chat/read-messages.ts';
import { waitingMessagesOf } from '#ui/chat/waiting-messages.ts';
import { NavigationSlider } from '../assignments/inbox-switch.tsx';
import { inboxNames } from '../play/inbox-names.ts';
import { usePlay } from '../play/play.ts';
import { Page } from '../ui/page.tsx';
import { useWording } from '../ui/wording.ts';
import { ChatComposer } from './chat-composer.tsx';
import { Bubble, ChatMessage } from './chat-message.tsx';

/** The conversation of the team with its game leader. */
export default observer(function ChatPage() {
  const { group, team, theme, userDevice, messages } = usePlay();
  const wording = useWording();
  const waiting = waitingMessagesOf(team._id);
  useReading(messages, 'TeamToHost');
  // Places from messages.length on belong to waiting messages, which are all the team's own.
  const isSent = (place: number) => place >= messages.length || messages[place]?.type === 'TeamToHost';
  // With three messages, the last one from the game leader, and two waiting, place 3 is a first
  // one and place 4 is not. Place 0 is settled before the comparison, as nothing comes before it.
  const isFirst = (place: number) => place === 0 || isSent(place) !== isSent(place - 1);

  const count = messages.length + waiting.length;
  const isTwoWay = group.game.genericProperties.gameTypeMessageMode === 'two-way';
  return (
    <Page title={inboxNames(group).chat} head={<NavigationSlider side="left" />}>
      <Conversation
        count={count}
        empty={<p style={themeProvider.generalText(theme)}>{wording('new_player_inbox_chat_empty')}</p>}
      >
        {messages.map((message, i) => (
          <ChatMessage key={message._id} message={message} first={isFirst(i)} />
        ))}
        {waiting.map(({ id, message }, i) => (
          <Bubble key={id} side="sent" first={isFirst(messages.length + i)}>
            <p>{parseMarkdown(typedMessage(message))}</p>
          </Bubble>
        ))}
      </Conversation>
      {isTwoWay && userDevice.main && <ChatComposer />}
    </Page>
  );
});
