import { observer } from 'mobx-react-lite';
import { completeTheme } from '#core/fallback-theme.ts';
import { Groups } from '#model/places/groups.ts';
import { Messages } from '#model/play/messages.ts';
import { published } from '#model/published.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { theme } from '../current-theme.ts';
import { ChatWithUser } from './chat-with-user.tsx';
import { type ChatParams, chatOf } from './chats.ts';
import type { PhotoCallbacks } from './photo-picker.tsx';

/** The chat of a team as its host sees it, or as the team itself does. */
export const ChatContainer = observer(({ params, ...photo }: PhotoCallbacks & { params: ChatParams }) => {
  const { team, type, shown } = chatOf(params);
  const isHost = params.from === 'host';
  // A team's phone has its messages already.
  const isReady = useSubscriptions(isHost ? [published.Messages({ groupId: team.groupId, teamId: team.teamId })] : []);
  const group = Groups.live.findOne(team.groupId);
  return (
    <ChatWithUser
      {...photo}
      loading={!group || !isReady}
      type={type}
      to={params.to}
      from={params.from}
      messages={Messages.live.find(shown, { sort: { createdAt: 1 } })}
      theme={completeTheme(theme())}
      oneWay={!isHost && group?.game.genericProperties.gameTypeMessageMode !== 'two-way'}
    />
  );
});
