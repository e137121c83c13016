import { Button, Textarea } from '@mantine/core';
import ArrowRight from 'lucide-react/icons/arrow-right';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { PhotoPicker } from '#ui/chat/photo-picker.tsx';
import { useConsole } from '../console.ts';
import { PageLoading } from '../ui/page-loading.tsx';
import { sendToTeams } from './send-to-teams.ts';

/** A form that sends one text to a team, or with "game" to every team: for any page of the console. */
export const MessageForm = observer(({ teamId }: { teamId: string }) => {
  const { teams, theme, uploader } = useConsole();
  const [text, setText] = useState('');
  const [isMissing, setMissing] = useState(false);
  const [disabled, setDisabled] = useState(false);
  const [processing, setProcessing] = useState(0);
  const recipient =
    teamId === 'game'
      ? i18n.__('gameleader_messages_recipient_all_teams')
      : i18n.__('gameleader_messages_recipient_this_team');

  async function send(event: FormEvent): Promise<void> {
    event.preventDefault();
    setMissing(!text);
    const sent = text
      ? sendToTeams(
          teams.filter(({ _id }) => teamId === 'game' || _id === teamId),
          text,
        )
      : [];
    if (!sent.length) return;
    setText('');
    setDisabled(true);
    setProcessing(count => count + 1);
    // The next text can be sent while some teams are still waiting for this one.
    await Promise.race(sent);
    setDisabled(false);
    await Promise.all(sent);
    setProcessing(count => count - 1);
  }

  return (
    <form id="sendMessage" noValidate onSubmit={event => void send(event)}>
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
        disabled={disabled}
      >
        {i18n.__('gameleader_messages_send_buttontext')}
      </Button>
      {processing > 0 && <PageLoading />}
    </form>
  );
});
