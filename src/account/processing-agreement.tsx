/*
 * Lets an administrator read the data-processing agreement and accept it for the company. The page
 * first checks the login and the rights; Agreement then loads the company's name and any earlier
 * acceptance, and AgreementForm takes the signer's name and the tick. Once the form reports
 * success, Agreement replaces it with a confirmation.
 */
import { Button, Checkbox, Stack, Text, TextInput } from '@mantine/core';
import { isNotEmpty, useForm } from '@mantine/form';
import FileText from 'lucide-react/icons/file-text';
import Send from 'lucide-react/icons/send';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import {
  acceptDataProcessingAgreement,
  getCompanyInfo,
  hasAcceptedDataProcessingAgreement,
} from '#model/office/settings-operations.ts';
import { pageClient } from '#platform/client/page.ts';
import { AccessDenied } from '#ui/access-denied.tsx';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { CentredLoading } from '#ui/layouts.tsx';
import { pathTo } from '#ui/navigation.ts';
import { isAdmin } from '#ui/rights.ts';
import { AccountPage } from './account-page.tsx';
import AdminLogin from './admin-login.tsx';

/** The operator's own account that never signs. */
const neverSigns = 'ostrel';

/**
 * A function, so that the link to the text and the recorded acceptance both use the language
 * chosen at that moment, or English if there is none.
 */
const language = () => i18n.getLanguage() ?? 'en';

const AgreementForm = observer(({ companyName, onAccepted }: { companyName: string; onAccepted(): void }) => {
  const { isBusy, run } = useWork();
  const form = useForm({
    initialValues: { name: '', accept: false },
    validate: {
      name: isNotEmpty(i18n.__('admin_processing_agreement_name_error')),
      // A ticked box gives false, which the form takes for no error; an empty one gives the text.
      accept: accepted => !accepted && i18n.__('admin_processing_agreement_accept_error'),
    },
  });
  const accept = async ({ name }: typeof form.values) => {
    // The acceptance carries the company's name and the language besides the signer's name.
    // Without a truthy result from run() the form stays, with what was typed.
    if (await run(() => acceptDataProcessingAgreement(name.trim(), companyName, language()))) onAccepted();
  };
  return (
    <>
      <Text>{i18n.__('admin_processing_agreement_paragraph')}</Text>
      <Button
        variant="default"
        component="a"
        href={`/processing-agreement/view/${language()}`}
        target="_blank"
        leftSection={<FileText size={18} aria-hidden />}
      >
        {i18n.__('admin_processing_agreement_view_button')}
      </Button>
      <form onSubmit={form.onSubmit(accept, focusFirstError(form))}>
        <Stack>
          <TextInput
            {...form.getInputProps('name')}
            autoComplete="name"
            label={i18n.__('admin_processing_agreement_name_caption')}
            placeholder={i18n.__('admin_processing_agreement_name_placeholder')}
          />
          <Checkbox
            {...form.getInputProps('accept', { type: 'checkbox' })}
            label={i18n.__('admin_processing_agreement_accept_checkbox_label', { appName: companyName })}
          />
          <Button type="submit" loading={isBusy} leftSection={<Send size={18} aria-hidden />}>
            {i18n.__('admin_processing_agreement_accept_button')}
          </Button>
        </Stack>
      </form>
    </>
  );
});

const Agreement = observer(() => {
  const [companyName, setCompanyName] = useState<string>();
  // Undefined until an acceptance is known. 'before' comes from the server and 'now' from the
  // form, and each has its own closing text.
  const [accepted, setAccepted] = useState<'before' | 'now'>();
  const [isKnown, setKnown] = useState(false);
  useEffect(() => {
    // Each request handles its own rejection, so Promise.all() resolves even if one fails and the
    // page doesn't load for ever.
    void Promise.all([
      getCompanyInfo().then(info => setCompanyName(info.companyName), console.warn),
      hasAcceptedDataProcessingAgreement().then(hasAccepted => hasAccepted && setAccepted('before'), console.warn),
    ]).then(() => setKnown(true));
  }, []);
  // Waits for both answers; otherwise the form could flash up for a company that has already
  // accepted.
  if (!isKnown) return <CentredLoading />;

  const { user } = pageClient();
  // The name is compared in lower case, so capitals make no difference. Accounts that use credits
  // don't get the form either, while one without a username does unless it uses credits.
  const signs = !!user && user.username?.toLowerCase() !== neverSigns && !user.useCredits;
  return (
    <AccountPage title={i18n.__('admin_processing_agreement_caption')}>
      {signs && !accepted && companyName ? (
        <AgreementForm companyName={companyName} onAccepted={() => setAccepted('now')} />
      ) : (
        <>
          <Text role="status">
            {accepted === 'now'
              ? i18n.__('admin_processing_agreement_confirmation_paragraph')
              : i18n.__('admin_processing_agreement_allready_signed')}
          </Text>
          <Button component="a" href={pathTo('adminMain')}>
            {i18n.__('admin_processing_agreement_back_to_admin')}
          </Button>
        </>
      )}
    </AccountPage>
  );
});

/** Where a customer reads the data-processing agreement and accepts it. */
export default observer(function ProcessingAgreement() {
  // The login is checked before the rights, so a visitor who isn't signed in gets the sign-in form
  // and not a refusal.
  if (!pageClient().userId) return <AdminLogin />;
  return isAdmin() ? <Agreement /> : <AccessDenied />;
});
