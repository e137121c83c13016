/*
 * Draws the sign-up form from one table of fields and turns its values into an account. Typing
 * goes through change, which keeps the value and judges it by registrationRules. Submitting goes
 * through register, which stops at a known warning, has the server make the account, then logs in
 * with the same email and password and redirects. A refusal comes back from messageFor as a text
 * key and shows above the fields. Someone who is already signed in with a role gets a button to
 * continue in place of the form.
 */
import './login-page.css';
import { observer } from 'mobx-react-lite';
import { type FormEvent, type HTMLInputTypeAttribute, useEffect, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type {
  passwordUpdated as PasswordUpdated,
  registerUser as RegisterUser,
} from '#model/office/account-operations.ts';
import { type Registration, registrationRules } from '#model/office/registration.ts';
import { pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { Failure } from '#platform/shared/failures.ts';
import { goOn, redirectLoggedInUser } from '#ui/login-redirect.ts';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import { Button } from '../ui/button.tsx';
import { Loader } from '../ui/loader.tsx';
import { MessageLine, useShortMessage } from '../ui/message-line.tsx';
import { TextField } from '../ui/text-field.tsx';
import { ThemeContext } from '../ui/theme.ts';
import { editionLook } from './edition-look.ts';
import { chooseEntryLanguage } from './entry-language.ts';
import { useEditionKey } from './login-edition.ts';

/**
 * The operations come in as types only, so the server's module isn't imported at run time: remote
 * needs just the name and the signature.
 */
const registerUser = remote<typeof RegisterUser>('registerUser');
const passwordUpdated = remote<typeof PasswordUpdated>('passwordUpdated');

/**
 * Holds keys, not finished texts: the page looks them up while it renders, so this table doesn't
 * depend on the language at load time.
 */
interface FieldTexts {
  label: TextKey;
  placeholder?: TextKey;
  warning: TextKey;
  autoComplete: string;
  type?: HTMLInputTypeAttribute;
}

/**
 * The form is drawn from this table, in this order. With satisfies, a field added to Registration
 * doesn't compile until it has its texts here, and a key that Registration lacks is turned down.
 */
const fields = {
  firstName: { label: 'register_first', warning: 'register_name_warning', autoComplete: 'given-name' },
  lastName: { label: 'register_last', warning: 'register_name_warning', autoComplete: 'family-name' },
  companyName: { label: 'register_company', warning: 'register_name_warning', autoComplete: 'organization' },
  username: {
    label: 'login_username',
    placeholder: 'register_username',
    warning: 'register_name_warning',
    autoComplete: 'username',
  },
  email: { label: 'register_email', warning: 'register_email_warning', autoComplete: 'email', type: 'email' },
  password: {
    label: 'register_password',
    warning: 'register_password_warning',
    autoComplete: 'new-password',
    type: 'password',
  },
} satisfies Record<keyof Registration, FieldTexts>;

const names = Object.keys(fields) as (keyof Registration)[];

/**
 * Picks the text for a failed registerUser call. A 404 is told apart by a word in its reason, in
 * exactly this case: code 404 with "Email" in the reason gives register_email_error. An error that
 * is no Failure counts as code 0 and ends at the general text.
 */
function messageFor(error: unknown): TextKey {
  const { code, reason } = error instanceof Failure ? error : { code: 0, reason: '' };
  if (code === 302) return 'register_fields_error';
  if (code === 404 && reason.includes('Username')) return 'register_username_error';
  if (code === 404 && reason.includes('Email')) return 'register_email_error';
  return 'register_general_error';
}

/** Makes the account of a new customer and signs it in. */
export default observer(function Register() {
  // companyName and username are left out at first, so they aren't sent until somebody types into
  // them; their inputs show an empty text meanwhile.
  const [values, setValues] = useState<Registration>({ firstName: '', lastName: '', email: '', password: '' });
  // Fields that nobody typed into carry no warning: the server judges them.
  const [wrong, setWrong] = useState<Partial<Record<keyof Registration, boolean>>>({});
  const [message, show] = useShortMessage();
  const [processing, setProcessing] = useState(false);
  // The empty list runs this on mount and not after each keystroke; void keeps React from taking
  // the result for a cleanup function.
  useEffect(() => void chooseEntryLanguage(), []);

  const change = (name: keyof Registration, value: string) => {
    setValues({ ...values, [name]: value });
    // A rule answers true for a good value, so it is negated here. The entry is set anew at each
    // change, and a warning goes as soon as the value fits.
    setWrong({ ...wrong, [name]: !registrationRules[name](value) });
  };

  const register = async (event: FormEvent) => {
    // Comes before the early returns: otherwise a submit that is turned away would still make the
    // browser send the form and load a page.
    event.preventDefault();
    if (processing) return;
    // Good fields stay in the record as false, so the values count, not the keys: { email: true,
    // firstName: false } stops here, while an untouched form passes.
    if (Object.values(wrong).some(Boolean)) return show(() => i18n.__('register_fields_error'));
    setProcessing(true);
    // Success becomes undefined and failure a text key, so this await doesn't throw and refusal
    // alone tells which of them happened.
    const refusal = await registerUser({ ...values, language: i18n.getLanguage() }).then(() => undefined, messageFor);
    setProcessing(false);
    if (refusal) return show(() => i18n.__(refusal));
    try {
      // The account exists from here on. Each step waits for the one before, so a failed login
      // keeps the later two from running.
      await pageClient().loginWithPassword(values.email, values.password);
      await passwordUpdated();
      await redirectLoggedInUser('new');
    } catch (error) {
      console.warn(error);
    }
  };

  const { className, theme } = editionLook(useEditionKey(), 'login');
  return (
    <ThemeContext value={theme}>
      <div className={`loginContainer ${className}`}>
        <main style={themeProvider.background(theme)}>
          <UnseenHeading>{i18n.__('register_sign_up')}</UnseenHeading>
          <img src="/images/logo-trovel.png" alt={fixed.logo} width="112" height="112" />
          {pageClient().user?.roles?.length ? (
            <Button onClick={() => goOn('new')}>{i18n.__('login_continue')}</Button>
          ) : (
            <form className="loginForm" onSubmit={register} noValidate>
              <MessageLine>{message}</MessageLine>
              {names.map(name => {
                // Without a placeholder of its own a field repeats its label. What is left in
                // input, autoComplete and perhaps type, goes to the TextField as it is: for
                // firstName that is just autoComplete "given-name".
                const { label, placeholder = label, warning, ...input }: FieldTexts = fields[name];
                return (
                  <TextField
                    key={name}
                    {...input}
                    name={name}
                    label={i18n.__(label)}
                    placeholder={i18n.__(placeholder)}
                    value={values[name] ?? ''}
                    error={wrong[name] && i18n.__(warning)}
                    onChange={({ currentTarget }) => change(name, currentTarget.value)}
                  />
                );
              })}
              <Button type="submit">{i18n.__('register_sign_up')}</Button>
            </form>
          )}
        </main>
        {processing && <Loader />}
      </div>
    </ThemeContext>
  );
});
