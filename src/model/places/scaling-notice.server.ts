import { i18n } from '#core/i18n/i18n.ts';
import { escapeHtml } from '#core/texts.ts';
import { sendMail } from '#platform/server/mail.ts';
import { serverRunning } from '#platform/server/running.ts';
import { EmailNotification } from './group-operations.ts';

/** The address of a sender that may stand with a name. */
const bare = (sender: string) => /<([^<>]+)>/.exec(sender)?.[1] ?? sender;

EmailNotification.serve(async ({ groupName, groupTeamCount, groupPlayerCount }) => {
  const { server } = serverRunning();
  const { MAIL_ADMIN, MAIL_FROM } = server.settings.private;
  if (!MAIL_ADMIN) return;
  const { app = '', SERVER_URL = server.url } = server.settings.public;
  const address = escapeHtml(SERVER_URL);
  const here = `${escapeHtml(app)} (${address})`;
  const signature = [
    `${i18n.__('admin_email_greetings')}<br>Trovel<br><br><hr>`,
    `<small>${i18n.__('admin_email_footer')} Info: <a href="${address}">${address}</a></small>`,
  ];
  await sendMail({
    ...(MAIL_FROM && { from: `"Trovel Platform" <${bare(MAIL_FROM)}>` }),
    to: MAIL_ADMIN,
    replyTo: MAIL_ADMIN,
    subject: `ACTION REQUIRED | Check scaling for ${app} (${SERVER_URL})`,
    html: [
      `A Group, '${escapeHtml(groupName)}' was just created/updated for <b>today</b> on server ${here}`,
      `The group has ${groupTeamCount || groupPlayerCount} concurrent users planned`,
      'Please check scaling!',
      `<a href="${address}/admin/settings" target="_blank">View current planning</a>`,
      `<p>${signature.join('')}</p>`,
    ].join('<br><br>'),
  });
});
