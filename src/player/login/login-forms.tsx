/*
 * Holds the forms for signing in by user name and by access code, and the text link that leads
 * from one form to another. The forms keep no state of their own: the page passes in the message,
 * the busy flag and follow, and a form starts a login and gives its promise to follow.
 * PasswordForm gets its login function from the page, so different pages can share it, whereas
 * AccessCodeForm calls loginWithAccessCode itself.
 */
import { observer } from 'mobx-react-lite';
import type { FormEvent } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { pathTo } from '#ui/navigation.ts';
import { anyText } from '#ui/own-text.ts';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import { Button } from '../ui/button.tsx';
import { MessageLine } from '../ui/message-line.tsx';
import { PinField } from '../ui/pin-field.tsx';
import { TextField } from '../ui/text-field.tsx';
import { demoLogin } from './login-edition.ts';
import { loginWithAccessCode, type Refusal } from './ways-in.ts';

/**
 * What a page shares with its forms. A login that resolves to undefined has succeeded; anything
 * else is the refusal to show.
 */
export interface LoginForm {
  message: string;
  /**
   * True while a login is awaited; buttons are disabled by it, so that a second login isn't
   * started meanwhile.
   */
  processing: boolean;
  /** Waits for a login, and shows its outcome. */
  follow(login: Promise<Refusal>): unknown;
}

/**
 * Stops the browser from sending the form and loading a new page, then returns a reader for its
 * fields by name. Call it directly in the submit handler, because currentTarget is set just while
 * the event is handled. A missing field reads as an empty string.
 */
const valuesOf = (event: FormEvent<HTMLFormElement>) => {
  event.preventDefault();
  const values = new FormData(event.currentTarget);
  return (name: string) => String(values.get(name) ?? '');
};

interface PasswordFormProps extends LoginForm {
  /** Signs in, and gives the reason of a refusal. */
  login(username: string, password: string): Promise<Refusal>;
  /** Leads to the form for codes, where there is one. */
  onCode?(): void;
}

/**
 * The inputs are uncontrolled: their values are read from the form on submit, so the name
 * attributes must match those that signIn asks for.
 */
export const PasswordForm = observer(({ message, processing, follow, login, onCode }: PasswordFormProps) => {
  // Undefined unless the edition's account has both a name and a password; then its button goes
  // through the same login as typed data.
  const demo = demoLogin();
  const texts = demo?.magicLoginButtonText;
  const signIn = (event: FormEvent<HTMLFormElement>) => {
    const typed = valuesOf(event);
    follow(login(typed('username'), typed('password')));
  };
  return (
    <>
      <UnseenHeading>{i18n.__('login_sign_in')}</UnseenHeading>
      <form className="loginForm" noValidate onSubmit={signIn}>
        <MessageLine>{message}</MessageLine>
        <TextField
          label={i18n.__(phone.isApp ? 'login_username' : 'login_username_email')}
          placeholder={i18n.__('login_username')}
          name="username"
          autoComplete="username"
          autoCapitalize="none"
          spellCheck={false}
        />
        <TextField
          label={i18n.__('login_password')}
          placeholder={i18n.__('login_password')}
          name="password"
          type="password"
          autoComplete="current-password"
        />
        <Button type="submit" disabled={processing}>
          {i18n.__('login_sign_in')}
        </Button>
        {demo && (
          <Button kind="tertiary" disabled={processing} onClick={() => follow(login(demo.username, demo.password))}>
            {anyText(texts) || demo.text}
          </Button>
        )}
        {!phone.isApp && <a href={pathTo('PasswordReset')}>{i18n.__('login_forgot_password')}</a>}
      </form>
      {onCode && (
        <Button kind="secondary" className="otherWay" onClick={onCode}>
          {i18n.__('login_quick_access')}
        </Button>
      )}
    </>
  );
});

/** Leads to another form of this page. */
export const OtherWay = observer(({ onClick, children }: { onClick(): void; children: string }) => (
  <button type="button" className="textLink" onClick={onClick}>
    {children}
  </button>
));

interface CodeFormProps extends LoginForm {
  onRegularLogin(): void;
  /** Leads to the field for the codes of visitors' games, where there are any: these boxes don't take them. */
  onLobbyCode?: () => void;
  /** The code has changed: the message about the old one goes. */
  onChange(): void;
}

/**
 * There is no submit button: onFilled starts the login with the six-character code. Codes of
 * visitors' games have a field of at most five characters in another form, to which onLobbyCode
 * leads.
 */
export const AccessCodeForm = observer(({ message, follow, onRegularLogin, onLobbyCode, onChange }: CodeFormProps) => (
  <div className="loginForm">
    <MessageLine>{message}</MessageLine>
    <h1>{i18n.__('login_quick_access_heading')}</h1>
    <PinField
      label={i18n.__('login_quick_access_heading')}
      kind="code"
      length={6}
      autoFocus
      onChange={onChange}
      onFilled={code => follow(loginWithAccessCode(code))}
    />
    {onLobbyCode && <OtherWay onClick={onLobbyCode}>{i18n.__('login_lobby_heading')}</OtherWay>}
    <OtherWay onClick={onRegularLogin}>{i18n.__('login_lobby_regular_login')}</OtherWay>
  </div>
));
