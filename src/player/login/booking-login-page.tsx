import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { loginWithBokun } from '#account/booking-login.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import type { getBokunUrl as GetBokunUrl } from '#model/booking/booking-operations.ts';
import { remote } from '#platform/client/remote.ts';
import { currentPage, pathTo } from '#ui/navigation.ts';
import { useShortMessage } from '../ui/message-line.tsx';
import { chooseEntryLanguage } from './entry-language.ts';
import { useEditionKey } from './login-edition.ts';
import { PasswordForm } from './login-forms.tsx';
import { LoginFrame } from './login-frame.tsx';
import { type Refusal, refusedAs } from './ways-in.ts';

const getBokunUrl = remote<typeof GetBokunUrl>('getBokunUrl');

const randomCode = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(3)), byte => byte.toString(16).padStart(2, '0')).join('');

/** Signs in with the data that the platform has put into the address, then goes there for the customer's consent. */
async function login(username: string, password: string): Promise<Refusal> {
  const refuse = refusedAs('login_credentials_error');
  if (!username || !password) return refuse();
  // The platform signs all that it sends.
  const bokunData = { ...currentPage().query, randomCode: randomCode() };
  const refusal = await loginWithBokun(username, password, bokunData).then(() => undefined, refuse);
  if (refusal) return refusal;
  try {
    // The platform knows the address without a port.
    location.assign(await getBokunUrl(`${location.protocol}//${location.hostname}${pathTo('loginOauth')}`));
  } catch (error) {
    console.warn(error);
  }
}

/** The page to which the booking platform sends a customer who wants to connect an account with it. */
export default observer(function LoginOauth() {
  const editionKey = useEditionKey();
  const [message, show] = useShortMessage();
  const [processing, setProcessing] = useState(false);
  useEffect(() => void chooseEntryLanguage(), []);

  const follow = async (entering: Promise<Refusal>) => {
    setProcessing(true);
    const refusal = await entering;
    setProcessing(false);
    if (refusal) show(refusal);
  };
  return (
    <LoginFrame screen="booking" editionKey={editionKey} processing={processing}>
      <p className="panel">{fixed.bookingLogin}</p>
      <PasswordForm message={message} processing={processing} follow={follow} login={login} />
    </LoginFrame>
  );
});
