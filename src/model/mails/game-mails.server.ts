import { mailsOut } from '#allowances.ts';
import { isForAll } from '#core/end-email-text.ts';
import { told } from '#core/i18n/refusals.ts';
import { routes } from '#core/routes.ts';
import { job } from '#platform/server/jobs.ts';
import { logFault } from '#platform/server/log.ts';
import { inPartition, outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { refuseUnless, requireGroup } from '../access.ts';
import { allowedSenders } from '../content/email-senders.server.ts';
import { isAddressList } from '../content/end-of-game-email.ts';
import { countToday } from '../office/daily-use.server.ts';
import { Icons } from '../office/icons.ts';
import { settingsOf } from '../office/settings.server.ts';
import { customerOf } from '../partitions.ts';
import { lockOfGroup } from '../places/group-lock.ts';
import { type Group, Groups, plannedTeams } from '../places/groups.ts';
import { eldestFirst, rankedFields, rankingOf } from '../play/ranking.ts';
import { mailScores, type ScoresReceiver } from '../play/scores-mail.ts';
import { sentUploads } from '../play/sent-uploads.server.ts';
import { teamsOfWeekBefore } from '../play/teams.server.ts';
import { Teams } from '../play/teams.ts';
import { resultsToken } from '../played/results-tokens.server.ts';
import { type AuthorsMail, sendAuthorsMail } from './authors-mails.server.ts';
import { gameMail } from './game-mail-content.server.ts';
import * as operations from './game-mails.ts';
import { senderNamed } from './mail-sender.server.ts';
import { ownAddress } from './mail-templates.server.ts';

/** The sender that the author chose, as long as the customer may use it. */
async function senderOf(group: Group): Promise<string | undefined> {
  const { gameTypeSendScoresFromName: name, gameTypeSendScoresFromEmail: address = 'default' } =
    group.game.genericProperties;
  const customer = await settingsOf(customerOf(group));
  const isOwn = address !== 'default' && allowedSenders(customer).includes(address);
  return senderNamed(name, isOwn ? address : undefined);
}

/** The address of the group's own logo, else of its game's. */
export async function logoOf({ groupIconId, game }: Group): Promise<string | undefined> {
  const iconId = groupIconId || game.gameIconId || game.genericProperties.gameTypeIconId;
  return iconId ? (await Icons.findOne(iconId))?.url : undefined;
}

/** Reads what the mails of a group have in common, and gives what composes one: nothing for a team that isn't there. */
async function mailsOf(group: Group): Promise<(receiver: ScoresReceiver) => AuthorsMail | undefined> {
  const { gameTypeSendPhotos: photos, gameTypeSendScoresBcc: bcc } = group.game.genericProperties;
  const site = ownAddress();
  const teams = await Teams.find(
    { groupId: group._id },
    { ...eldestFirst, fields: [...rankedFields, 'teamPlayerCount', 'teamLanguage', 'fields', 'properties'] },
  );
  const uploads = photos === 'none' ? [] : (await sentUploads({ groupId: group._id })).byTeams;
  const pictures = uploads.flatMap(({ teamId, fileInfo: { url, subDirectory } }) =>
    url && !subDirectory?.includes('video') ? { teamId, url: new URL(url, site).href } : [],
  );
  const ranking = rankingOf(group.game, teams);
  const logo = await logoOf(group);
  const from = await senderOf(group);

  return ({ teamId, language, addresses: to }) => {
    const team = teams.find(({ _id }) => _id === teamId);
    if (teamId && !team) return undefined;
    const token = resultsToken(group, teamId);
    const query = new URLSearchParams({ token: token ?? '', ...(teamId && { teamId }) });
    const results = {
      group,
      teamId,
      teamName: team?.teamName,
      ranking,
      photos: pictures.filter(picture => isForAll(photos) || picture.teamId === teamId).map(({ url }) => url),
      page: token && `${site}${routes.results}?${query}`,
      logo: logo && new URL(logo, site).href,
    };
    const composed = gameMail(results, language || team?.teamLanguage || group.groupLanguages[0] || 'en');
    return {
      owner: group.game.user,
      customer: customerOf(group),
      isFromPlay: !!team?.fields?.email && team.fields.email === to,
      mail: { ...composed, from, to, ...(bcc && isAddressList(bcc) && { bcc }) },
    };
  };
}

let latest: { sending: string; mails: ReturnType<typeof mailsOf> } | undefined;
const keptMs = 60_000;

/** The jobs of one sending share what is read: thousands of teams, read for each ten of them, would hold everybody up. */
function mailsOfSending(group: Group, sending: string): ReturnType<typeof mailsOf> {
  if (latest?.sending === sending) return latest.mails;
  const read = { sending, mails: mailsOf(group) };
  latest = read;
  const forget = () => {
    if (latest === read) latest = undefined;
  };
  read.mails.catch(forget);
  setTimeout(forget, keptMs).unref();
  return read.mails;
}

/** Composes some mails, and gives what sends them. One that can't be written keeps no other one back. */
async function composeMails(groupId: string, receivers: readonly ScoresReceiver[], sending?: string) {
  const group = await Groups.findOne(groupId);
  if (!group) return undefined;
  const mailTo = await (sending ? mailsOfSending(group, sending) : mailsOf(group));
  const mails = receivers.flatMap(receiver => {
    try {
      return mailTo(receiver) ?? [];
    } catch (error) {
      logFault('A mail with scores could not be written', error, { groupId, teamId: receiver.teamId });
      return [];
    }
  });
  return () =>
    outsidePartitions(async () => {
      for (const mail of mails) await sendAuthorsMail(mail);
    });
}

/** Mails of one job: they share the records that are read for them, and take the database for a moment only. */
const mostTogether = 10;

const scoresMails = job<Parameters<typeof composeMails>>(
  'scores mails',
  args => outsidePartitions(() => composeMails(...args)),
  { outside: 'database', attempts: 10 },
);

// Servers of the version before store a job for each mail.
job<[groupId: string, teamId: string, language: string, addresses: string]>(
  'scores mail',
  ([groupId, teamId, language, addresses]) =>
    outsidePartitions(() => composeMails(groupId, [{ teamId, language, addresses }])),
  { outside: 'database', attempts: 10 },
);

/** Milliseconds after the last turn of a firing for all teams: until then further scores may come. */
const afterLastTurn = 10_000;

const scoresOfFiring = job<{ groupId: string; receivers: readonly ScoresReceiver[] }>(
  'scores of a firing',
  ({ groupId, receivers }) => mailScores(groupId, receivers),
  { lock: ({ groupId }) => lockOfGroup(groupId) },
);

/** Gathers the mails of a firing, and puts them off. Once they have left, turns of teams that were late change nothing. */
async function mailAfterFiring(groupId: string, firing: string, more: readonly ScoresReceiver[]): Promise<void> {
  const name = `scores of ${groupId} ${firing}`;
  const { receivers = [] } = (await scoresOfFiring.waiting(name)) ?? {};
  const all = [...receivers, ...more];
  if (!all.length) return;
  await scoresOfFiring.schedule(name, new Date(serverNow() + afterLastTurn), { groupId, receivers: all });
}

mailScores.serve(async (groupId, receivers, firing) => {
  const reachable = receivers.filter(({ addresses }) => isAddressList(addresses));
  if (firing) return mailAfterFiring(groupId, firing, reachable);
  const sending = randomId();
  for (let i = 0; i < reachable.length; i += mostTogether) {
    await scoresMails.soon([groupId, reachable.slice(i, i + mostTogether), sending]);
  }
});

/**
 * Mails all who take part: each team that gave an address, or the fixed addresses where the author named some. With
 * `since` it is about the teams that have played since then.
 */
export async function sendMailWithGameDataToAll(group: Group, since?: number): Promise<void> {
  const { _id: groupId, game } = group;
  const { gameTypeSendScoresTo: to, gameTypeSendScoresToAddress: fixed } = game.genericProperties;
  const teams = { groupId, ...(since && { lastUpdated: { gte: since } }) };
  if (since && !(await Teams.count(teams))) return;
  const receivers =
    to === 'fixed'
      ? Object.entries(fixed ?? {}).map(([language, addresses]) => ({ language, addresses }))
      : (await Teams.find(teams, { ...eldestFirst, fields: ['fields'] })).map(({ _id, fields }) => ({
          teamId: _id,
          addresses: fields?.email ?? '',
        }));
  await inPartition(customerOf(group), () => mailScores(groupId, receivers));
}

operations.sendMailWithGameData.serve(async (call, groupId, teamId, language, addresses) => {
  const refusal = 'sendMailWithGameData - Unauthorized';
  const group = await requireGroup(call, groupId, ['root', 'admin', 'gameleader'], 403, refusal);
  const receiver = { teamId: teamId ?? undefined, language: language ?? undefined, addresses };
  const mail = isAddressList(addresses) && (await mailsOf(group))(receiver);
  refuseUnless(!!mail, 422, told('register_email_warning', {}, 'Invalid Email address'));
  // Whoever has a game leader's code could have the customer write to anybody.
  const most = mailsOut.byHand(Math.max(plannedTeams(group), await teamsOfWeekBefore(groupId)));
  const reason = told('gameleader_send_score_most_today', {}, 'This group has sent too many emails today');
  await countToday(`mails by hand of group ${groupId}`, addresses.split(',').length, most, reason, 429);
  await sendAuthorsMail(mail);
});

operations.sendMailWithGameDataToAll.serve(async (call, groupId) => {
  const refusal = 'sendMailWithGameDataToAll - Unauthorized';
  await sendMailWithGameDataToAll(await requireGroup(call, groupId, ['root', 'admin'], 403, refusal));
});
