import { CommonLayout } from '#ui/layouts.tsx';
import { SignInForm } from './sign-in-form.tsx';

/** The back office's door. */
export default function AdminLogin() {
  return (
    <CommonLayout>
      <main className="form-layout">
        <div id="gameLogoLogin" />
        <SignInForm />
      </main>
    </CommonLayout>
  );
}
