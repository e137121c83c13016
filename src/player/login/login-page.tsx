import './login-page.css';
import { SignInForm } from '#account/sign-in-form.tsx';
import { themeProvider } from '#core/styles/theme-provider.ts';

/** The players' door. */
export default function LoginPage() {
  return (
    <main className="loginContainer login-screen" style={themeProvider.background(null)}>
      <img src="/images/logo-trovel.png" alt="" width="120" height="120" />
      <SignInForm />
    </main>
  );
}
