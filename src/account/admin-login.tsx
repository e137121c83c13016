import { AccountPage } from './account-page.tsx';
import { SignInForm } from './sign-in-form.tsx';

/** The back office's door. */
export default function AdminLogin() {
  return (
    <AccountPage>
      <SignInForm />
    </AccountPage>
  );
}
