/*
 * Shows a form with four text fields and makes an account from them. The list of field names
 * drives the inputs, their captions and their error texts, while the validation rules stand in the
 * form itself. A valid submit goes through run to the server operation; success gives a notice and
 * calls onDone, which is also what the cancel button does.
 */
import { Button, Group, PasswordInput, Stack, TextInput } from '@mantine/core';
import { isNotEmpty, matches, matchesField } from '@mantine/form';
import { observer } from 'mobx-react-lite';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { patterns } from '#core/patterns.ts';
import { asTyped } from '#core/typed-text.ts';
import { createUserAccount } from '#model/office/account-operations.ts';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';

/**
 * The order here is the order on the page. The names are also parts of text keys: 'email' leads to
 * admin_settings_users_create_email_caption, with _placeholder and _error beside it, so a renamed
 * or added field needs those texts too.
 */
const fields = ['username', 'email', 'password', 'password_repeat'] as const;

/** Makes an account for somebody else. */
export const CreateAccount = observer(({ onDone }: { onDone(): void }) => {
  const { isBusy, run } = useWork();
  const error = (field: (typeof fields)[number]) => i18n.__(`admin_settings_users_create_${field}_error`);
  const form = useOfficeForm({
    about: null,
    isBusy,
    stored: { username: '', email: '', password: '', password_repeat: '' },
    validate: {
      username: isNotEmpty(error('username')),
      email: matches(patterns.email, error('email')),
      password: matches(patterns.trovelPassword, error('password')),
      password_repeat: matchesField('password', error('password_repeat')),
    },
  });

  // The repeated password serves the comparison in the form and is not sent.
  const create = async ({ username, email, password }: typeof form.values) => {
    const isDone = await run(() => createUserAccount({ username, email, password }));
    // When the work did not succeed the form stays open with what was typed, so that it can be
    // sent again.
    if (!isDone) return;
    showNotice({ kind: 'success', message: asTyped(fixed.accountMade), options: {} });
    onDone();
  };

  return (
    <form onSubmit={form.onSubmit(create, focusFirstError(form))}>
      <Stack gap="sm">
        {fields.map(field => {
          // The prefix also catches 'password_repeat', so both inputs hide their text and both ask
          // the browser for a new password.
          const Field = field.startsWith('password') ? PasswordInput : TextInput;
          return (
            <Field
              key={field}
              {...form.getInputProps(field)}
              label={i18n.__(`admin_settings_users_create_${field}_caption`)}
              placeholder={i18n.__(`admin_settings_users_create_${field}_placeholder`)}
              autoComplete={field.startsWith('password') ? 'new-password' : 'off'}
            />
          );
        })}
        <Group justify="flex-end">
          <Button variant="default" onClick={onDone}>
            {i18n.__('admin_cancel_button')}
          </Button>
          <Button type="submit" loading={isBusy}>
            {i18n.__('admin_settings_users_create_new_button')}
          </Button>
        </Group>
      </Stack>
    </form>
  );
});
