/*
 * Tells in fixed English text what a visitor's browser keeps: one cookie for downloads, and
 * storage for the login, the team and a few choices. These are promises about the application, so
 * code that sets another cookie or stores something else needs a change here too.
 */
import { observer } from 'mobx-react-lite';
import { pathTo } from '#ui/navigation.ts';
import { LegalPage } from './legal-page.tsx';

export default observer(function Cookies() {
  return (
    <LegalPage>
      <h1>Cookies</h1>
      <p>We use one cookie, and only while you are signed in. Nobody follows you around with it.</p>

      <h2>The cookie “login”</h2>
      <p>
        It lets our server know that it is you who opens a download. It goes when you sign out, and is of no use to
        other websites.
      </p>

      <h2>What else your device keeps</h2>
      <p>
        Your browser’s storage holds your login, your team and a few choices, such as your language, so that a reload or
        an empty battery doesn’t end your game. They stay on your device. You can remove them in the settings of your
        browser; you’ll then have to sign in again.
      </p>
      <p>
        <a href={pathTo('privacy')}>Privacy policy</a>
      </p>
    </LegalPage>
  );
});
