import { mailsOut } from '#allowances.ts';
import { currentPartition } from '#platform/server/binding.ts';
import { sendMail } from '#platform/server/mail.ts';
import { serverRunning } from '#platform/server/running.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { countToday } from '../office/daily-use.server.ts';
import { Strangers } from '../office/strangers.server.ts';
import { EmailNotification } from '../places/group-operations.ts';
import { senderNamed } from './mail-sender.server.ts';
import { closing, ownAddress } from './mail-templates.server.ts';

EmailNotification.serve(async ({ groupName, groupTeamCount, groupPlayerCount }) => {
  const { settings } = serverRunning().server;
  const { MAIL_ADMIN } = settings.private;
  if (!MAIL_ADMIN) return;
  // Each saved number of teams makes a notice: nobody may bury the operator's mail, or use up what its mail server takes.
  const isStrangers = !!(await Strangers.findOne({ customer: currentPartition() ?? '' }));
  if (isStrangers && (await countToday('scaling notices of strangers', 1)) > mailsOut.noticesOfStrangers) return;
  const { app = '' } = settings.public;
  const site = ownAddress();
  const address = escapeHtml(site);
  await sendMail({
    from: senderNamed('Trovel Platform'),
    to: MAIL_ADMIN,
    replyTo: MAIL_ADMIN,
    subject: `ACTION REQUIRED | Check scaling for ${app} (${site})`,
    html: [
      `A Group, '${escapeHtml(groupName)}' was just created/updated for <b>today</b> on server ${escapeHtml(app)} (${address})`,
      `The group has ${groupTeamCount || groupPlayerCount} concurrent users planned`,
      'Please check scaling!',
      `<a href="${address}/admin/settings" target="_blank">View current planning</a>`,
      `<p>${closing('en')}</p>`,
    ].join('<br><br>'),
  });
});
