import { useEffect, useState } from 'react';
import { checkAccountStatus } from '#model/office/account-operations.ts';
import { checkCreditExceeded } from '#model/office/credit-operations.ts';
import { hasAcceptedDataProcessingAgreement } from '#model/office/settings-operations.ts';
import { currentPage, goTo } from '#ui/navigation.ts';

interface AccountChecks {
  /** The credits that planned groups need, when there are not enough of them. */
  missingCredits: number | false;
  hasAcceptedAgreement: boolean;
}

const quiet: AccountChecks = { missingCredits: false, hasAcceptedAgreement: true };

/** Asks on each page whether the account needs attention; one that must be seen to first leads away from the page. */
export function useAccountChecks(): AccountChecks {
  const [checks, setChecks] = useState(quiet);
  const { path } = currentPage();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page asks anew.
  useEffect(() => {
    let isOpen = true;
    const learn = (found: Partial<AccountChecks>) => isOpen && setChecks(known => ({ ...known, ...found }));
    void checkAccountStatus().then(
      status => isOpen && Object.values(status).some(Boolean) && goTo('AccountStatus'),
      () => {},
    );
    void checkCreditExceeded().then(
      missingCredits => learn({ missingCredits }),
      () => learn({ missingCredits: false }),
    );
    void hasAcceptedDataProcessingAgreement().then(
      hasAcceptedAgreement => learn({ hasAcceptedAgreement }),
      () => learn({ hasAcceptedAgreement: false }),
    );
    return () => {
      isOpen = false;
    };
  }, [path]);
  return checks;
}
