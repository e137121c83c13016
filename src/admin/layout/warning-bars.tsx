/*
 * Shows up to two yellow bars, one for an agreement not yet accepted and one for credits that fall
 * short. The facts come from useAccountChecks, the page's user and the user settings. Both bars
 * close through one shared state, which WarningBars reads before it decides on either.
 */
import { Alert, Anchor, Button, Group } from '@mantine/core';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { userSettings } from '#ui/client-state.ts';
import { pathTo } from '#ui/navigation.ts';
import { useAccountChecks } from './account-checks.ts';

/** Closing one bar closes both, until the application loads again. */
const warningClosed = stateKey<boolean>('warningClosed');
const close = () => clientState.set(warningClosed, true);

const Bar = observer(({ children }: { children: ReactNode }) => (
  <Alert
    className="office-warning"
    color="yellow"
    radius={0}
    icon={<TriangleAlert aria-hidden />}
    withCloseButton
    onClose={close}
  >
    <Group gap="xs">{children}</Group>
  </Alert>
));

/** Warnings for a customer: an agreement to sign, or credits that won't do. */
export const WarningBars = observer(() => {
  // The hook stands before the early return because React needs the same hooks on every render;
  // below it, closing a bar would change their number.
  const { missingCredits, hasAcceptedAgreement } = useAccountChecks();
  if (clientState.get(warningClosed)) return null;
  // Users who pay with credits don't get this bar. It also stays away until the user settings are
  // there and hold a company name.
  const isAgreementOpen =
    !hasAcceptedAgreement && !pageClient().user?.useCredits && !!clientState.get(userSettings)?.companyName;
  // The double negation matters: a bare 0 would be drawn by React as text. With 25 credits
  // missing, the second bar shows "(25)" between its two texts.
  return (
    <>
      {isAgreementOpen && (
        <Bar>
          {i18n.__('admin_processing_agreement_alert_text')}
          <Anchor href={pathTo('ProcessingAgreement')}>{i18n.__('admin_processing_agreement_alert_link')}</Anchor>
          <Button variant="transparent" size="compact-sm" color="gray" onClick={close}>
            {fixed.close}
          </Button>
        </Bar>
      )}
      {!!missingCredits && (
        <Bar>
          {`${fixed.moreCredits} (${missingCredits}) ${fixed.thanBalance}`}
          <Anchor href={pathTo('adminCredits')}>{fixed.topUp}</Anchor>
        </Bar>
      )}
    </>
  );
});
