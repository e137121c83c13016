/*
 * Signs people in by password and sends them on. What shows depends on the number of roles of the
 * client's user: none gives the form, one a button to go on, more a choice of places. A submit
 * logs in through the page's client and then asks for the redirect, while a busy flag keeps the
 * form in place; whatever is thrown on the way is kept and shown as a text.
 */
import { Alert, Anchor, Button, PasswordInput, Stack, TextInput } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { pageClient } from '#platform/client/page.ts';
import { redirectLoggedInUser } from '#ui/login-redirect.ts';
import { pathTo } from '#ui/navigation.ts';
import { refusalText, withoutRoleText } from '#ui/refusal-text.ts';
import { isAdmin, userIsInRole } from '#ui/rights.ts';

// After other logins hooks send people on; they leave this page alone, so the form does it.
const moveOn = () => redirectLoggedInUser('old');

/** The choice of a place for people with several roles, who aren't sent on by themselves. */
const Places = observer(() => (
  <>
    {isAdmin() && (
      <Button component="a" href={pathTo('adminMain')}>
        {i18n.__('admin_nav_office')}
      </Button>
    )}
    {userIsInRole('gameleader') && (
      <Button component="a" href={pathTo('gameleaderGroupSelection')} variant={isAdmin() ? 'default' : 'filled'}>
        {i18n.__('admin_nav_console')}
      </Button>
    )}
  </>
));

/** Signs anybody in by a user name or e-mail address. */
export const SignInForm = observer(() => {
  const client = pageClient();
  // Holds whatever was thrown, of any type. Undefined means that no attempt has failed, so the
  // text below tests for exactly that.
  const [refusal, setRefusal] = useState<unknown>();
  const [isBusy, setBusy] = useState(false);

  const signIn = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    // Read before the first await: an event's currentTarget is gone once its dispatch ends.
    const values = new FormData(event.currentTarget);
    setRefusal(undefined);
    setBusy(true);
    try {
      await client.loginWithPassword(String(values.get('username')), String(values.get('password')));
      // Awaited inside the try, so the form stays busy until the redirect settles, and an error
      // from it shows like a refused login.
      await moveOn();
    } catch (error) {
      setRefusal(error);
    }
    // Reached after success and failure alike, as the catch rethrows nothing. Someone with two
    // roles who is still here now gets the places.
    setBusy(false);
  };

  const roles = client.user?.roles?.length ?? 0;
  if (roles > 1 && !isBusy) return <Places />;
  // Two or more roles have left above, so this is exactly one. Zero falls through to the form,
  // also for a user who is signed in.
  if (roles && !isBusy) return <Button onClick={moveOn}>{i18n.__('login_continue')}</Button>;
  const problem = refusal === undefined ? withoutRoleText() : refusalText(refusal, i18n.__('login_credentials_error'));
  return (
    <form onSubmit={signIn}>
      <Stack>
        <TextInput
          name="username"
          label={i18n.__('login_username_email')}
          autoComplete="username"
          autoCapitalize="none"
          spellCheck={false}
          required
          withAsterisk={false}
        />
        <PasswordInput
          name="password"
          label={i18n.__('login_password')}
          autoComplete="current-password"
          required
          withAsterisk={false}
        />
        {problem && !isBusy && (
          <Alert color="red" role="alert">
            {problem}
          </Alert>
        )}
        <Button type="submit" loading={isBusy}>
          {i18n.__('login_sign_in')}
        </Button>
        <Anchor href={pathTo('PasswordReset')} ta="center">
          {i18n.__('login_forgot_password')}
        </Anchor>
      </Stack>
    </form>
  );
});
