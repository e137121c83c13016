import { observer } from 'mobx-react-lite';
import { ChatContainer } from '#ui/chat/chat-container.tsx';
import { currentPage } from '#ui/navigation.ts';
import { useConsole } from '../console.ts';

/** The conversation with one team. */
export default observer(function GameleaderMessagesToTeam() {
  const { groupId, uploader } = useConsole();
  const { _team: teamId = '' } = currentPage().params;
  return (
    <ChatContainer
      key={teamId}
      params={{ from: 'host', to: { teamId, groupId }, type: 'HostToTeam' }}
      startUploadCallback={uploader.startPhotoUploadCallback()}
      errorCallback={uploader.errorCallback()}
    />
  );
});
