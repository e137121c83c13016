/*
 * Leads an account through what it must settle before the back office opens: first a proved email
 * address, then a new password if the old one has expired. The page reads the user from the
 * client, derives the open steps with statusOf() and shows one form at a time. Neither form hands
 * a result to the page; what it shows follows from the user's status.
 */
import { Anchor, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { passwordUpdated, verifyUserEmail } from '#model/office/account-operations.ts';
import { statusOf } from '#model/office/account-status.ts';
import { isSharedLogin } from '#model/office/accounts.ts';
import { pageClient } from '#platform/client/page.ts';
import { changePassword, type MailOutcome } from '#platform/shared/accounts.ts';
import { Failure } from '#platform/shared/failures.ts';
import { AccessDenied } from '#ui/access-denied.tsx';
import { tell } from '#ui/kit/dialogs.tsx';
import { useWork } from '#ui/kit/work.ts';
import { CentredLoading } from '#ui/layouts.tsx';
import { goTo, pathTo } from '#ui/navigation.ts';
import { AccountPage } from './account-page.tsx';
import AdminLogin from './admin-login.tsx';
import { EmailForm } from './email-form.tsx';
import { PasswordForm, tellUnchanged } from './password-form.tsx';

const VerifyEmail = observer(({ address }: { address: string }) => {
  const { isBusy, run } = useWork();
  const [outcome, setOutcome] = useState<MailOutcome>();
  // The account's own address stays; another one takes its place once it is proved.
  const send = (typed: string) =>
    run(async () => setOutcome((await verifyUserEmail(typed === address ? null : typed)) ?? 'leaves'));
  return (
    <>
      <Text>{i18n.__('verify_email_paragraph')}</Text>
      <EmailForm
        address={address}
        send={send}
        isBusy={isBusy}
        outcome={outcome}
        texts={{
          send: i18n.__('verify_email_button'),
          sent: i18n.__('verify_check_email_inbox_button'),
          afterwards: i18n.__('verify_check_email_inbox_paragraph'),
        }}
      />
    </>
  );
});

const ChangePassword = observer(() => {
  const { isBusy, run } = useWork();

  const change = async (oldPassword: string, newPassword: string) => {
    try {
      await changePassword(oldPassword, newPassword);
    } catch (error) {
      // A wrong old password is recognised by the word "incorrect" in the failure's reason, so
      // this test depends on the wording there. Any other error goes on to run().
      if (!(error instanceof Failure && /incorrect/i.test(error.reason))) throw error;
      const text = i18n.__('admin_account_status_password_change_incorrect_error');
      void tell({ kind: 'error', title: fixed.error, text });
      return;
    }
    // Reached only after the new password was accepted. The dialog isn't awaited, so the page
    // changes while it is open.
    await passwordUpdated();
    void tell({ kind: 'success', title: i18n.__('admin_account_status_password_changed_confirmation') });
    goTo('adminMain');
  };

  // Compared without outer spaces, so "abc " counts as the same as "abc", yet passed on as typed.
  // Mind the order: save() gets the new password first, change() the old one.
  const save = (newPassword: string, oldPassword: string) =>
    newPassword.trim() === oldPassword.trim() ? tellUnchanged() : run(() => change(oldPassword, newPassword));

  return (
    <>
      <Text>{i18n.__('admin_account_status_password_change_paragraph')}</Text>
      <PasswordForm withOld isBusy={isBusy} save={save} />
    </>
  );
});

/** The page with the steps that an account has to take before the back office opens. It moves on when none is left. */
export default observer(function AccountStatus() {
  const { user, userId } = pageClient();
  const status = user && statusOf(user);
  // While the user is still loading, status is undefined and this is false, so nobody is sent on
  // too early.
  const isDone = !!status && !status.isEmailUnverified && !status.isPasswordExpired;
  useEffect(() => {
    if (isDone) goTo('adminMain');
  }, [isDone]);

  // The order matters: no id means nobody is signed in, whereas an id without a user leaves the
  // status undefined and shows the loading sign. That sign also covers the moment between being
  // done and the effect's goTo().
  if (!userId) return <AdminLogin />;
  if (user && isSharedLogin(user)) return <AccessDenied />;
  if (!status || isDone) return <CentredLoading />;
  return (
    <AccountPage
      title={i18n.__(status.isEmailUnverified ? 'verify_email_button' : 'admin_account_status_newpassword_caption')}
    >
      {status.isEmailUnverified ? <VerifyEmail address={user.emails?.[0]?.address ?? ''} /> : <ChangePassword />}
      {/* All other pages lead here: somebody else's account must not hold this browser. */}
      <Anchor href={pathTo('logout')} ta="center">
        {i18n.__('player_menu_logout_linktext')}
      </Anchor>
    </AccountPage>
  );
});
