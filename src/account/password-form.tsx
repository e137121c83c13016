/*
 * Asks for a new password twice and, on demand, for the present one. The page for expired
 * passwords and the one for forgotten passwords share it. The form itself checks only that the
 * fields are filled as the rule asks and that both new entries match; whether the new password
 * differs from the old one is for the caller's save() to find out.
 */
import { Anchor, Button, PasswordInput, Stack } from '@mantine/core';
import { isNotEmpty, matches, matchesField, useForm } from '@mantine/form';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { patterns } from '#core/patterns.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { pathTo } from '#ui/navigation.ts';

interface PasswordFormProps {
  /** Asks for the present password too. */
  withOld?: boolean;
  isBusy: boolean;
  /**
   * The new password comes first. Without withOld the second argument is merely the initial value
   * of a field that isn't shown, so a caller such as SetPassword takes only the first.
   */
  save(newPassword: string, oldPassword: string): Promise<unknown>;
}

/**
 * Shared because the callers learn of it differently: ChangePassword compares the two entries
 * itself, while SetPassword hears it from the server as code 422.
 */
export const tellUnchanged = () =>
  tell({ kind: 'error', title: fixed.error, text: i18n.__('admin_account_status_passwords_equal_error') });

/** Chooses a new password. */
export const PasswordForm = observer(({ withOld = false, isBusy, save }: PasswordFormProps) => {
  // Serves as both the hint below the field and its error. The hint gives way while the error
  // shows, or the same sentence would stand there twice.
  const rule = i18n.__('admin_settings_users_create_password_error');
  // In uncontrolled mode the inputs hold their own text, which is why each one needs its
  // form.key(). The old password's check has to pass without withOld: a hidden field that must be
  // filled would block every submit.
  const form = useForm({
    mode: 'uncontrolled',
    initialValues: { oldPassword: '', newPassword: '', newPasswordRepeat: '' },
    validate: {
      oldPassword: withOld ? isNotEmpty() : () => null,
      newPassword: matches(patterns.trovelPassword, rule),
      newPasswordRepeat: matchesField('newPassword', i18n.__('admin_settings_users_create_password_repeat_error')),
    },
  });
  const placeholder = i18n.__('admin_settings_users_create_password_placeholder');
  const caption = i18n.__('admin_account_status_newpassword_caption');
  return (
    <form
      onSubmit={form.onSubmit(({ oldPassword, newPassword }) => save(newPassword, oldPassword), focusFirstError(form))}
    >
      <Stack gap="sm">
        {withOld && (
          <PasswordInput
            key={form.key('oldPassword')}
            {...form.getInputProps('oldPassword')}
            autoComplete="current-password"
            label={i18n.__('admin_account_status_oldpassword_caption')}
            placeholder={i18n.__('admin_account_status_oldpassword_placeholder')}
            description={
              <Anchor href={pathTo('PasswordReset')} fz="inherit">
                {fixed.forgotPassword}
              </Anchor>
            }
          />
        )}
        <PasswordInput
          key={form.key('newPassword')}
          {...form.getInputProps('newPassword')}
          autoComplete="new-password"
          label={caption}
          description={!form.errors.newPassword && rule}
          placeholder={placeholder}
        />
        <PasswordInput
          key={form.key('newPasswordRepeat')}
          {...form.getInputProps('newPasswordRepeat')}
          autoComplete="new-password"
          label={`${caption} ${i18n.__('admin_account_status_repeat_caption')}`}
          placeholder={placeholder}
        />
        <Button type="submit" mt="xs" loading={isBusy}>
          {i18n.__('admin_account_status_password_change_button')}
        </Button>
      </Stack>
    </form>
  );
});
