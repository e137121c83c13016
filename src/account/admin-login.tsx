/*
 * Puts the sign-in form into the common account frame; other pages show it in their own place to
 * visitors without a login.
 */
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { AccountPage } from './account-page.tsx';
import { SignInForm } from './sign-in-form.tsx';

/** The sign-in page of the back office. */
export default observer(function AdminLogin() {
  return (
    <AccountPage title={i18n.__('login_sign_in')}>
      <SignInForm />
    </AccountPage>
  );
});
