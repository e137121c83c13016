import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { confirmBokunOauth as ConfirmBokunOauth } from '#model/booking/booking-operations.ts';
import { remote } from '#platform/client/remote.ts';
import { Failure, reasonOf } from '#platform/shared/failures.ts';
import { currentPage } from '#ui/navigation.ts';
import type { Message } from '../ui/message-line.tsx';
import { useEditionKey } from './login-edition.ts';
import { LoginFrame } from './login-frame.tsx';

const confirmBokunOauth = remote<typeof ConfirmBokunOauth>('confirmBokunOauth');

/** The page to which the booking platform sends the customer back, with a code that completes the connection. */
export default observer(function LoginOauthBokunConfirm() {
  const editionKey = useEditionKey();
  const [message, setMessage] = useState<Message>();
  useEffect(() => {
    // The platform signs all that it sends.
    confirmBokunOauth({ ...currentPage().query }).then(
      () => setMessage(() => () => i18n.__('login_oauth_confirm')),
      // Where the platform's own part failed, the text stands in place of a number.
      error => {
        const text = error instanceof Failure && typeof error.code === 'string' ? error.code : reasonOf(error);
        setMessage(() => () => text);
      },
    );
  }, []);
  return (
    <LoginFrame screen="booking" editionKey={editionKey} processing={message === undefined}>
      {message && (
        <p className="panel" role="status">
          {message()}
        </p>
      )}
    </LoginFrame>
  );
});
