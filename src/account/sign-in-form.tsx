import '#core/styles/primary-button.css';
import './sign-in-form.css';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { redirectLoggedInUser } from '#core/login-redirect.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { pageClient } from '#platform/client/page.ts';

/** Signs anybody in by a user name or e-mail address. What follows a login moves people on from here. */
export const SignInForm = observer(() => {
  const client = pageClient();
  const [message, setMessage] = useState('');
  const [isSending, setSending] = useState(false);

  const signIn = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const values = new FormData(event.currentTarget);
    setMessage('');
    setSending(true);
    try {
      await client.loginWithPassword(String(values.get('username')), String(values.get('password')));
    } catch {
      setMessage(i18n.__('login_credentials_error'));
    }
    setSending(false);
  };

  if (client.user?.roles?.length) {
    return (
      <button
        type="button"
        className="primaryButton"
        style={themeProvider.primaryButton(null)}
        onClick={() => redirectLoggedInUser('new')}
      >
        {i18n.__('login_continue')}
      </button>
    );
  }
  return (
    <form className="sign-in-form" onSubmit={signIn}>
      <label>
        {i18n.__('login_username_email')}
        <input name="username" autoComplete="username" autoCapitalize="none" spellCheck={false} required />
      </label>
      <label>
        {i18n.__('login_password')}
        <input name="password" type="password" autoComplete="current-password" required />
      </label>
      <p role="alert" style={message ? themeProvider.errorMessage(null) : undefined}>
        {message}
      </p>
      <button type="submit" className="primaryButton" style={themeProvider.primaryButton(null)} disabled={isSending}>
        {i18n.__('login_sign_in')}
      </button>
    </form>
  );
});
