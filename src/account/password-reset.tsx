/*
 * Serves both halves of a forgotten password, told apart by the token in the page's address.
 * Without one, RequestLink asks for a mail with a link; with one, SetPassword logs in with the
 * token and the new password. Both keep their busy state by hand and deal with failures
 * themselves.
 */
import { Anchor } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { passwordUpdated } from '#model/office/account-operations.ts';
import { pageClient } from '#platform/client/page.ts';
import { type MailOutcome, requestPasswordReset } from '#platform/shared/accounts.ts';
import { Failure } from '#platform/shared/failures.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { currentPage, goTo, pathTo } from '#ui/navigation.ts';
import { AccountPage } from './account-page.tsx';
import { EmailForm } from './email-form.tsx';
import { PasswordForm, tellUnchanged } from './password-form.tsx';

const RequestLink = observer(() => {
  const [isBusy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<MailOutcome>();
  // Somebody who is signed in can ask only for their own address, which is filled in and fixed. As
  // the form's key it also builds the form anew when the user arrives after the first render.
  const own = pageClient().user?.emails?.[0]?.address;

  // A refusal shows nothing: whether an address has an account is nobody's business.
  const send = async (address: string) => {
    setBusy(true);
    // The second handler takes the rejection, so the line below still runs and the button is
    // freed. The outcome then stays as it was, and the refusal appears only in the console.
    await requestPasswordReset(address).then(told => setOutcome(told ?? 'leaves'), console.warn);
    setBusy(false);
  };

  return (
    <EmailForm
      key={own}
      address={own ?? ''}
      isFixed={!!own}
      send={send}
      isBusy={isBusy}
      outcome={outcome}
      texts={{
        send: i18n.__('admin_account_password_reset_send'),
        sent: i18n.__('admin_account_status_verify_check_email_inbox_button'),
        afterwards: i18n.__('admin_account_password_reset_check_email_inbox_paragraph'),
      }}
    />
  );
});

const SetPassword = observer(({ token }: { token: string }) => {
  const [isBusy, setBusy] = useState(false);

  const save = async (password: string) => {
    setBusy(true);
    try {
      // This login also signs the person in.
      await pageClient().login('resetPassword', { token, password });
      await passwordUpdated();
    } catch (error) {
      // Code 422 stands for a new password that equals the old one. The form and its token stay,
      // so another password can be tried.
      if (error instanceof Failure && error.code === 422) {
        setBusy(false);
        return tellUnchanged();
      }
      // Any other failure, one from passwordUpdated() included, leads to the page without a token,
      // where a new link can be requested.
      console.warn(error);
      goTo('PasswordReset');
      return tell({ kind: 'error', title: fixed.tryAgain });
    }
    setBusy(false);
    // Awaited, unlike in ChangePassword: the start page opens only after the dialog has settled.
    await tell({ kind: 'success', title: i18n.__('admin_account_status_password_changed_confirmation') });
    goTo('home');
  };

  return <PasswordForm isBusy={isBusy} save={save} />;
});

/** Sends a link to those who forgot their password, and takes the new one from those who followed it. */
export default observer(function PasswordReset() {
  // Its presence alone picks the form and the title; whether it is valid shows only when the new
  // password is saved.
  const { token } = currentPage().params;
  return (
    <AccountPage title={i18n.__(token ? 'admin_account_status_newpassword_caption' : 'login_forgot_password')}>
      {token ? <SetPassword token={token} /> : <RequestLink />}
      <Anchor href={pathTo('home')} ta="center">
        {i18n.__('back_linktext')}
      </Anchor>
    </AccountPage>
  );
});
