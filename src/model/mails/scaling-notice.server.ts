import { mailsOut } from '#allowances.ts';
import { job } from '#platform/server/jobs.ts';
import { currentPartition } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { countToday } from '../office/daily-use.server.ts';
import { Strangers } from '../office/strangers.server.ts';
import { EmailNotification } from '../places/group-operations.ts';
import { mailOperator } from './mail-sender.server.ts';
import { closing, ownAddress } from './mail-templates.server.ts';

EmailNotification.serve(async ({ groupName, groupTeamCount, groupPlayerCount, lobbyGroup: isVisitors }) => {
  if (!serverRunning().server.settings.private.MAIL_ADMIN) return;
  const users = groupTeamCount || groupPlayerCount || 0;
  await notice.soon({ customer: currentPartition() ?? '', groupName, users, isVisitors });
});

interface Notice {
  customer: string;
  groupName: string;
  users: number;
  /** A visitor has started the game. */
  isVisitors?: boolean;
}

/** Whose notices count together; those of customers whom the operator knows needn't be counted. */
async function countedWith({ customer, isVisitors }: Notice): Promise<string | undefined> {
  if (isVisitors) return 'visitors';
  return (await Strangers.findOne({ customer })) && 'strangers';
}

// By itself: whoever makes many groups holds the count for a moment alone.
const notice = job<Notice>('scaling notice', async crowd => {
  const { settings } = serverRunning().server;
  // Each saved number of teams makes a notice: nobody may bury the operator's mail, or use up what its mail server takes.
  const counted = await countedWith(crowd);
  if (counted && (await countToday(`scaling notices of ${counted}`, 1)) > mailsOut.notices) return;
  const { app = '' } = settings.public;
  const site = ownAddress();
  const address = escapeHtml(site);
  await mailOperator({
    subject: `ACTION REQUIRED | Check scaling for ${app} (${site})`,
    html: [
      `A Group, '${escapeHtml(crowd.groupName)}' was just created/updated for <b>today</b> on server ${escapeHtml(app)} (${address})`,
      `The group has ${crowd.users} concurrent users planned`,
      'Please check scaling!',
      `<a href="${address}/admin/settings" target="_blank">View current planning</a>`,
      `<p>${closing('en')}</p>`,
    ].join('<br><br>'),
  });
});
