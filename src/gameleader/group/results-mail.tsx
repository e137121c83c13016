import { Button, Group, Modal, NativeSelect, Stack, TextInput } from '@mantine/core';
import Mail from 'lucide-react/icons/mail';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { getSendEndEmailText } from '#core/end-email-text.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { sendMailWithGameData } from '#model/mails/game-mails.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { useConsole } from '../console.ts';

/** Mails a team's results to an address. */
const MailForm = observer(({ close }: { close(): void }) => {
  const { groupId, teams } = useConsole();
  const [chosen, setChosen] = useState<string>();
  const [address, setAddress] = useState('');
  const teamId = chosen ?? teams[0]?._id ?? '';
  const { isBusy, run } = useWork();
  const send = async (event: FormEvent) => {
    event.preventDefault();
    // A wrong address stays here to be mended.
    if (!(await run(() => sendMailWithGameData(groupId, teamId, null, address)))) return;
    close();
    const message = i18n.markup('gameleader_messages_sent_confirmation', { recipient: address });
    showNotice({ kind: 'success', message, options: {} });
  };
  return (
    <form noValidate onSubmit={event => void send(event)}>
      <Stack>
        <NativeSelect
          label={i18n.__('gameleader_teamselection_caption')}
          data={teams.map(({ _id, teamName }) => ({ value: _id, label: teamName }))}
          value={teamId}
          onChange={({ currentTarget }) => setChosen(currentTarget.value)}
        />
        <TextInput
          type="email"
          label={i18n.__('teamcreate_fields_email_caption')}
          placeholder={i18n.__('teamcreate_fields_email_helptext')}
          value={address}
          onChange={({ currentTarget }) => setAddress(currentTarget.value)}
        />
        <Group justify="flex-end">
          <Button variant="default" onClick={close}>
            {i18n.__('gameleader_events_confirm_cancel_button')}
          </Button>
          <Button type="submit" loading={isBusy} disabled={!teamId || !address.trim()}>
            {i18n.__('gameleader_messages_send_buttontext')}
          </Button>
        </Group>
      </Stack>
    </form>
  );
});

/** Offers the mail that the game sends at its end, for one team and any address. */
export const ResultsMail = observer(() => {
  const { group, theme } = useConsole();
  const [isOpen, setOpen] = useState(false);
  const settings = group.game.genericProperties;
  if (!settings.gameTypeSendEndEmail) return null;
  const close = () => setOpen(false);
  return (
    <>
      <Button
        className={inColours(theme, 'buttonSecondary', 'textButtonSecondary')}
        leftSection={<Mail size={20} aria-hidden />}
        onClick={() => setOpen(true)}
      >
        {getSendEndEmailText('gameleader_info_mail_media', settings)}
      </Button>
      <Modal
        opened={isOpen}
        onClose={close}
        title={getSendEndEmailText('gameleader_send_score_warning_caption', settings)}
      >
        <MailForm close={close} />
      </Modal>
    </>
  );
});
