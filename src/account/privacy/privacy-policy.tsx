/*
 * Joins the text of the policy with the edition's two names and the contact address from the
 * public settings. The names are fetched after the first render, each by its own call of the hook.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { publicSettings } from '#platform/shared/settings.ts';
import { getCustomAppKey } from '#ui/edition.ts';
import { LegalPage } from './legal-page.tsx';
import { PrivacyPolicyEN } from './privacy-policy-en.tsx';

/** A name that belongs to the edition at hand; empty while it is unknown. */
function useEditionName(key: 'companyName' | 'appName'): string {
  const [name, setName] = useState('');
  useEffect(() => {
    // A failed lookup is passed over in silence: the name stays empty and the policy uses words
    // such as "we".
    getCustomAppKey(key).then(
      found => setName(String(found)),
      () => {},
    );
  }, [key]);
  return name;
}

export default observer(function PrivacyPolicy() {
  const { PRIVACY_EMAIL } = publicSettings();
  return (
    <LegalPage>
      <PrivacyPolicyEN
        AppName={useEditionName('appName')}
        CompanyName={useEditionName('companyName')}
        contact={PRIVACY_EMAIL && <a href={`mailto:${PRIVACY_EMAIL}`}>{PRIVACY_EMAIL}</a>}
      />
    </LegalPage>
  );
});
