import { Button, Textarea } from '@mantine/core';
import ArrowRight from 'lucide-react/icons/arrow-right';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { PhotoPicker } from '#ui/chat/photo-picker.tsx';
import { useConsole } from '../console.ts';
import { sendToTeams } from './send-to-teams.ts';

/** A form that sends one text to a team, or with "game" to every team: for any page of the console. */
export const MessageForm = observer(({ teamId }: { teamId: string }) => {
  const { groupId, teams, theme, uploader } = useConsole();
  const [text, setText] = useState('');
  const [isMissing, setMissing] = useState(false);
  const recipient =
    teamId === 'game'
      ? i18n.__('gameleader_messages_recipient_all_teams')
      : i18n.__('gameleader_messages_recipient_this_team');

  function send(event: FormEvent): void {
    event.preventDefault();
    setMissing(!text);
    const receivers = teams.filter(({ _id }) => teamId === 'game' || _id === teamId);
    if (!text || !receivers.length) return;
    setText('');
    sendToTeams(receivers, { message: text, recipient, draft: groupId });
  }

  return (
    <form id="sendMessage" noValidate onSubmit={send}>
      <Textarea
        id="message"
        label={i18n.__('gameleader_messages_new_to_caption', { recipient })}
        error={isMissing && i18n.__('gameleader_messages_new_helptext', { recipient })}
        autoComplete="off"
        autosize
        minRows={3}
        value={text}
        onChange={({ currentTarget }) => setText(currentTarget.value)}
      />
      {!phone.isApp && (
        <PhotoPicker
          theme={theme}
          teamId={teamId}
          startUploadCallback={uploader.startPhotoUploadCallback()}
          errorCallback={uploader.errorCallback()}
        />
      )}
      <Button
        type="submit"
        className={inColours(theme, 'buttonPrimary', 'textButtonPrimary')}
        rightSection={<ArrowRight size={20} aria-hidden />}
      >
        {i18n.__('gameleader_messages_send_buttontext')}
      </Button>
    </form>
  );
});
