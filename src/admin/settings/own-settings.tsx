/*
 * Shows the settings of whoever is logged in: the language of the back office, the credits if the
 * account uses them, and the mail recipients. A chosen language goes two ways, to the server and
 * to the running page.
 */
import { Input } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { LanguagePicker } from '#admin/ui/language-picker.tsx';
import { Section } from '#admin/ui/section.tsx';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { setAdminLanguage } from '#model/office/account-operations.ts';
import { pageClient } from '#platform/client/page.ts';
import type { User } from '#platform/shared/users.ts';
import { CreditSettings } from './credit-settings.tsx';
import { MailRecipients } from './mail-recipients.tsx';

function chooseLanguage({ _id }: User, language: string): void {
  // The language is stored for later logins; this one has it already.
  setAdminLanguage(_id, language).catch(console.warn);
  // Does not wait for the server: the page changes language at once, and a failure to store it is
  // merely logged.
  i18n.setLanguage(language);
}

/** What an admin chooses for the own account and customer. */
export const OwnSettings = observer(() => {
  const { user } = pageClient();
  // The parts below read fields of the user, so nothing is drawn while there is none.
  if (!user) return null;
  return (
    <Section title={i18n.__('admin_settings_own_caption')}>
      <Input.Wrapper label={i18n.__('admin_settings_language')} labelElement="div">
        <LanguagePicker
          languages={globals.AVAILABLE_LANGUAGES_ADMIN}
          selected={i18n.getLanguage() ?? ''}
          min={1}
          onChange={language => chooseLanguage(user, language)}
        />
      </Input.Wrapper>
      {user.useCredits && <CreditSettings user={user} />}
      <MailRecipients user={user} />
    </Section>
  );
});
