/*
 * Asks whoever opens a mailed link to confirm that the address belongs to the account. The token
 * from the page's address is only looked up at first; proving it takes a press of the button.
 * Declining, a successful confirmation and a link that can't be looked up all end in leave().
 */
import { Button, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { pageClient } from '#platform/client/page.ts';
import { type AddressLink, lookAtAddressLink, proveAddress } from '#platform/shared/accounts.ts';
import { useWork } from '#ui/kit/work.ts';
import { CentredLoading } from '#ui/layouts.tsx';
import { redirectLoggedInUser } from '#ui/login-redirect.ts';
import { currentPage, goTo } from '#ui/navigation.ts';
import { AccountPage } from './account-page.tsx';

/** Leads to the start page. */
function leave(): void {
  // For somebody signed in the start page is only a first stop: redirectLoggedInUser() runs on
  // without being awaited.
  goTo('home');
  if (pageClient().userId) void redirectLoggedInUser('new');
}

const Question = observer(({ token, link }: { token: string; link: AddressLink }) => {
  const { isBusy, run } = useWork();
  const confirm = async () => {
    // With nobody signed in, the same token serves as a login. The page is left only if run()
    // gives a truthy result; otherwise the question stays.
    const client = pageClient();
    // A person who is signed in here stays so.
    if (await run(() => (client.userId ? proveAddress(token) : client.login('verifyEmail', { token })))) leave();
  };
  return (
    <>
      <Text style={{ overflowWrap: 'anywhere' }}>
        {i18n.__('verify_address_question', { account: link.account, address: link.address })}
      </Text>
      <Button onClick={confirm} loading={isBusy}>
        {i18n.__('verify_address_yes')}
      </Button>
      <Button variant="default" onClick={leave}>
        {i18n.__('verify_address_no')}
      </Button>
    </>
  );
});

/** Asks for which account the address is, to which the link was mailed. */
export default observer(function AddressProof() {
  const { token = '' } = currentPage().params;
  const [link, setLink] = useState<AddressLink>();
  useEffect(() => {
    // A lookup that fails leaves the page without asking anything.
    lookAtAddressLink(token).then(setLink, leave);
  }, [token]);
  if (!link) return <CentredLoading />;
  return (
    <AccountPage title={i18n.__('verify_address_caption')}>
      <Question token={token} link={link} />
    </AccountPage>
  );
});
