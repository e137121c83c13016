/*
 * Shows the switches for the mail after a game, for push messages and for publishing, with the
 * billing tag between them. Turning the mail switch on changes the form only; it also reveals the
 * way to the mail's own editor, which opens in a dialog and gets the languages as they now stand
 * in the form. While the form says on and the stored game type says off, the switch carries a note
 * that the mail is pending. The public switch and its list of users are rendered for root users
 * alone.
 */
import { Alert, Button, Switch } from '@mantine/core';
import MailCog from 'lucide-react/icons/mail';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { BillingTagSelect } from '#admin/ui/billing-tag-select.tsx';
import { FormDialog } from '#admin/ui/kept-dialog.tsx';
import { MultiSelect } from '#admin/ui/multi-select.tsx';
import { admins, nameOf } from '#admin/ui/office-users.ts';
import { Section } from '#admin/ui/section.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { GameType } from '#model/content/game-types.ts';
import { isRoot } from '#ui/rights.ts';
import { AdminEmailDetails } from './email/email-details.tsx';
import { useEmailSenders } from './email-senders.ts';
import type { GameTypeForm } from './settings-form.tsx';

/**
 * `gameType` is the stored record and `form` holds what is being edited. Both are needed, since
 * the pending note comes from comparing the two.
 */
interface OfficeSectionProps {
  gameType: GameType | undefined;
  form: GameTypeForm;
}

/** The way to the form of the mail after a game, for a game type that is stored. */
const EndEmail = observer(({ gameType, form }: OfficeSectionProps) => {
  const [isOpen, setOpen] = useState(false);
  // The hooks stand before the early return because React needs the same hooks in the same order
  // on each rendering, and `gameType` can turn from undefined into a record once it is saved.
  const senders = useEmailSenders();
  // The mail editor takes a stored game type, so until there is one a hint to save first stands in
  // place of the button.
  if (!gameType) return <Alert>{i18n.__('admin_gametype_send_score_email_first_save')}</Alert>;
  // One text serves as the button's label and as the title of the dialog it opens.
  const label = i18n.__('admin_gametype_send_score_email_details_button');
  return (
    <>
      <Button
        variant="light"
        leftSection={<MailCog size={16} aria-hidden />}
        style={{ alignSelf: 'start' }}
        onClick={() => setOpen(true)}
      >
        {label}
      </Button>
      <FormDialog title={label} isOpen={isOpen} close={() => setOpen(false)}>
        {finish => (
          <AdminEmailDetails
            gameType={gameType}
            languages={form.values.gameTypeLanguages}
            senders={senders}
            close={finish}
          />
        )}
      </FormDialog>
    </>
  );
});

/** Whether the mail is wanted and not yet on: its own form alone turns it on. */
const isEmailPending = (gameType: GameType | undefined, { values }: GameTypeForm) =>
  !!gameType && values.gameTypeSendEndEmail && !gameType.genericProperties.gameTypeSendEndEmail;

/** The settings that concern the office, not the players. */
export const OfficeSection = observer(({ gameType, form }: OfficeSectionProps) => (
  <Section title={i18n.__('admin_gametype_office_caption')}>
    <Switch
      label={i18n.__('admin_gametype_send_score_email')}
      description={isEmailPending(gameType, form) && i18n.__('admin_gametype_send_score_email_pending')}
      {...form.getInputProps('gameTypeSendEndEmail', { type: 'checkbox' })}
    />
    {form.values.gameTypeSendEndEmail && <EndEmail gameType={gameType} form={form} />}
    <Switch
      label={i18n.__('admin_gametype_push_to_all')}
      description={i18n.__('admin_gametype_push_to_all_help')}
      {...form.getInputProps('gameTypePushToAll', { type: 'checkbox' })}
    />
    <BillingTagSelect of={gameType} name="billingTag" {...form.getInputProps('gameTypeBillingTag')} />
    {isRoot() && (
      <Switch
        label={i18n.__('admin_gametype_public')}
        {...form.getInputProps('gameTypePublic', { type: 'checkbox' })}
      />
    )}
    {isRoot() && form.values.gameTypePublic && (
      <MultiSelect
        name="users"
        label={i18n.__('admin_gametype_public_users')}
        required
        options={admins().map(admin => ({ value: admin._id, label: nameOf(admin) }))}
        {...form.getInputProps('gameTypePublicUsers')}
      />
    )}
  </Section>
));
