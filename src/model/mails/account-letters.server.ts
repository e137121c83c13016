import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { accountLetters, accountName } from '#platform/server/accounts/mailed-links.ts';
import type { AccountLink } from '#platform/shared/accounts.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import type { User } from '#platform/shared/users.ts';
import { button, MailTemplates, paragraph, productName } from './mail-templates.server.ts';

const keys = {
  verifyEmail: {
    subject: 'account_mail_verify_subject',
    text: 'account_mail_verify_text',
    action: 'account_mail_verify_button',
  },
  resetPassword: {
    subject: 'account_mail_password_subject',
    text: 'account_mail_password_text',
    action: 'account_mail_password_button',
  },
} satisfies Record<AccountLink, Record<string, TextKey>>;

/** A stranger chose the name: mail programs, which make a link of whatever looks like a site, find none in it. */
export const shownName = (name: string): string => name.slice(0, 40).replace(/[.:/]+(?=\S)/g, '$& ');

/**
 * By the name its owner knows the account. A stranger may have this sent to anybody, so there is no room for a message: a few
 * words and a telephone number are one.
 */
function nameInLetter(user: User): string {
  const name = accountName(user).trim();
  const [word = ''] = name.split(/\s/);
  const username = word.slice(0, 20).replace(/\p{Nd}(?:[^\p{L}\p{Nd}]*\p{Nd}){4,}/gu, '');
  return shownName(username === name ? name : `${username}…`);
}

/** A mail with an account's link, in the account's language, also for programs that show plain text. */
const letterOf = (link: AccountLink) => (user: User, address: string) => {
  const language = user.adminLanguage ?? publicSettings().DEFAULT_LANG;
  const subject = i18n.__(keys[link].subject, {}, language);
  const values = { account: nameInLetter(user) };
  const text = i18n.__(keys[link].text, values, language);
  const content =
    paragraph(i18n.markup(keys[link].text, values, language)) +
    button(i18n.__(keys[link].action, {}, language), address);
  return {
    subject,
    text: `${text}\n\n${address}\n`,
    html: MailTemplates.defaultEmail({ subject: escapeHtml(productName()), header: subject, content, language }),
  };
};

accountLetters.verifyEmail = letterOf('verifyEmail');
accountLetters.resetPassword = letterOf('resetPassword');
