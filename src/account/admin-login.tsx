import { observer } from 'mobx-react-lite';
import { AccountPage } from './account-page.tsx';
import { SignInForm } from './sign-in-form.tsx';

/** The back office's door. */
export default observer(function AdminLogin() {
  return (
    <AccountPage>
      <SignInForm />
    </AccountPage>
  );
});
