import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { serverRunning } from '#platform/server/running.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { publicSettings } from '#platform/shared/settings.ts';

// Tables, attributes and inline styles alone: old mail programs know nothing else. Widths give way on phones.

const raleway = 'font-family:Raleway,Arial,sans-serif';
const grey = `${raleway};font-size:14px;line-height:22px;color:#5d5c5c`;
const white = 'background-color:#ffffff';
const blue = 'background-color:#dde8fd';

export const table = (rows: string, style = '') =>
  `<table role="presentation" width="100%" border="0" cellpadding="0" cellspacing="0" style="border-collapse:separate;${style}">${rows}</table>`;

const row = (content: string, style: string) => `<tr><td style="${style}">${content}</td></tr>`;

/** This server's address as people reach it, without a slash at its end. */
export function ownAddress(): string {
  const { settings, url } = serverRunning().server;
  return settings.public.SERVER_URL || url;
}

function picture(name: string, height: number): string {
  const address = `${serverRunning().server.settings.private.MAIL_CONTENT_URL ?? ownAddress()}/email/${name}`;
  const size = `width="650" height="${height}" style="display:block;border:0;width:100%;height:auto`;
  return `<img src="${escapeHtml(address)}" alt="" ${size}${name === 'header.png' ? ';border-radius:20px 20px 0 0' : ''}">`;
}

export const productName = (): string => publicSettings().appName ?? fixed.productName;

/** The end of every mail: who greets, and why it came. */
export function closing(language: string | undefined, sender = productName()): string {
  const site = escapeHtml(serverRunning().server.settings.private.WEBSITE_URL ?? ownAddress());
  return [
    `${i18n.__('admin_email_greetings', {}, language)}<br>${escapeHtml(sender)}<br><br>`,
    '<hr style="border:0;border-top:1px solid #d9dbe3">',
    `<small>${i18n.__('admin_email_footer', {}, language)} Info: `,
    `<a href="${site}" target="_blank" style="color:#5d5c5c">${site}</a></small>`,
  ].join('');
}

type Text = string | null | undefined;

/** All texts are HTML, but for the sender's name. */
interface Letter {
  subject?: Text;
  header?: Text;
  /** Shown in place of the system's own picture. */
  logo?: string;
  content?: Text;
  /** List items. */
  list?: Text;
  language?: string;
  sender?: string;
}

function letter({ subject, header, logo, content, list, language, sender }: Letter): string {
  const title = `font-family:Montserrat,sans-serif;font-size:32px;line-height:36px;color:#000000;text-align:center`;
  const blocks = [
    table(
      row(
        subject ?? '',
        `${raleway};font-size:11px;line-height:22px;color:#ffffff;text-transform:uppercase;text-align:left`,
      ),
      'width:200px',
    ),
    table(
      row(
        logo ?? `<a href="#" target="_blank">${picture('header.png', 200)}</a>`,
        `${white};border-radius:20px 20px 0 0;text-align:center`,
      ),
    ),
    // The room below the text is what the next block is drawn over.
    table(
      [
        row(header ?? '', `${white};${title};padding:28px 24px 0;word-break:break-word`),
        row(
          content ?? '',
          `${white};${raleway};font-size:16px;line-height:24px;color:#333333;padding:16px 24px ${list ? 48 : 94}px;word-break:break-word`,
        ),
      ].join(''),
    ),
    list &&
      table(
        [
          row(picture('free_white_blue.jpg', 50), white),
          row(`<ul style="margin:0;padding-left:20px">${list}</ul>`, `${blue};${grey};padding:8px 32px`),
          row(picture('free_blue_white.jpg', 50), `${white};padding-bottom:70px`),
        ].join(''),
        'margin-top:-40px',
      ),
    table(
      row(closing(language, sender), `${white};border-radius:0 0 20px 20px;${grey};padding:0 24px 28px`),
      'margin-top:-70px',
    ),
  ];
  const colours = 'linear-gradient(125deg,rgba(0,198,208,1) 0%,rgba(199,0,255,1) 100%)';
  return [
    // The plain colour is for programs that draw no gradients: white text stands on it.
    `<table role="presentation" width="100%" border="0" cellpadding="0" cellspacing="0" bgcolor="#5d6be4" style="background:${colours}">`,
    '<tr><td align="center" style="padding:16px 10px 32px">',
    '<table role="presentation" width="650" border="0" cellpadding="0" cellspacing="0" style="width:100%;max-width:650px">',
    `<tr><td>${blocks.filter(Boolean).join('')}</td></tr></table></td></tr></table>`,
  ].join('');
}

export const paragraph = (html: Text): string =>
  html ? `<p style="margin:0 0 16px;text-align:center">${html}</p>` : '';

export const heading = (html: string): string =>
  `<h2 style="margin:24px 0 12px;font-family:Montserrat,sans-serif;font-size:20px;line-height:26px;color:#000000;text-align:center">${html}</h2>`;

/** A link as large as a thumb. */
export const button = (text: string, address: string): string =>
  [
    '<table role="presentation" align="center" border="0" cellpadding="0" cellspacing="0" style="margin:20px auto"><tr>',
    '<td bgcolor="#6d28d9" style="border-radius:24px;text-align:center">',
    `<a href="${escapeHtml(address)}" target="_blank" style="display:inline-block;padding:12px 28px;${raleway};font-size:16px;line-height:24px;font-weight:bold;color:#ffffff;text-decoration:none">${escapeHtml(text)}</a>`,
    '</td></tr></table>',
  ].join('');

const dailyEmail = (subject?: Text, header?: Text, data?: Text, mail_lang?: string): string =>
  letter({ subject, header, list: data, language: mail_lang });

/** The bodies of mails, in HTML. All texts go in as they come: what people typed has to be escaped before. */
export const MailTemplates = {
  /** `data` are list items. */
  dailyEmail,
  accountEmail: dailyEmail,
  /** `list` are list items; `more` follows the sub-header. */
  listEmail: (subject: Text, header: Text, subHeader: Text, list: Text, more: Text, mail_lang?: string): string =>
    letter({ subject, header, content: [subHeader, more].map(paragraph).join(''), list, language: mail_lang }),
  /** Says what needs attention. */
  warningEmail: (subject: Text, header: Text, warning: Text, mail_lang?: string): string =>
    letter({
      subject,
      header,
      content: warning && table(row(warning, 'background-color:#fff4d6;border-left:4px solid #f59e0b;padding:16px')),
      language: mail_lang,
    }),
  defaultEmail: letter,
};
