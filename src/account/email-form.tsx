/*
 * Draws the form with one field that asks for a mail with a link, both for verifying an address
 * and for resetting a password. It keeps only the typed text. Sending, the busy state and the
 * outcome belong to the parent, which passes them back in as props after send().
 */
import { Button, Text, TextInput } from '@mantine/core';
import { matches, useForm } from '@mantine/form';
import MailCheck from 'lucide-react/icons/mail-check';
import Send from 'lucide-react/icons/send';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { patterns } from '#core/patterns.ts';
import type { MailOutcome } from '#platform/shared/accounts.ts';
import { focusFirstError } from '#ui/kit/first-error.ts';

interface EmailFormProps {
  /**
   * Read once, as the initial value. A later change reaches the field only if the parent also
   * changes the form's key, as RequestLink does.
   */
  address: string;
  /** The address can't be changed. */
  isFixed?: boolean;
  send(address: string): Promise<unknown>;
  isBusy: boolean;
  /** What became of the last mail. */
  outcome: MailOutcome | undefined;
  texts: { send: string; sent: string; afterwards: string };
}

/** Asks for a mail with a link. Once it is sent the button still sends one more: mails get lost. */
export const EmailForm = observer(({ address, isFixed, send, isBusy, outcome, texts }: EmailFormProps) => {
  // Before the first mail the outcome is undefined and no status line shows. An outcome other than
  // 'leaves' keeps the look of a first attempt and says that the mail stays.
  const isSent = outcome === 'leaves';
  const form = useForm({
    initialValues: { email: address },
    // Applies to what send() receives; the pattern is tested on the text as typed.
    transformValues: ({ email }) => email.trim(),
    validate: {
      email: matches(patterns.email, i18n.__('admin_settings_users_create_email_error')),
    },
  });
  return (
    <form onSubmit={form.onSubmit(send, focusFirstError(form))} noValidate>
      <TextInput
        {...form.getInputProps('email')}
        type="email"
        autoComplete="email"
        disabled={isFixed}
        label={i18n.__('admin_settings_users_create_email_caption')}
        placeholder={i18n.__('admin_settings_users_create_email_placeholder')}
      />
      <Button
        type="submit"
        fullWidth
        mt="md"
        loading={isBusy}
        variant={isSent ? 'default' : 'filled'}
        leftSection={isSent ? <MailCheck size={18} aria-hidden /> : <Send size={18} aria-hidden />}
      >
        {isSent ? texts.sent : texts.send}
      </Button>
      {outcome && (
        <Text mt="md" role="status">
          {isSent ? texts.afterwards : i18n.__('account_mail_stays')}
        </Text>
      )}
    </form>
  );
});
