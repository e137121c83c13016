import { told } from '#core/i18n/refusals.ts';
import { routes } from '#core/routes.ts';
import { eachAlone } from '#platform/server/each-alone.ts';
import { step } from '#platform/shared/server-step.ts';
import { refuseUnless, requireGroup } from '../access.ts';
import { allowedSenders } from '../content/email-senders.server.ts';
import { isAddressList } from '../content/end-of-game-email.ts';
import { Icons } from '../office/icons.ts';
import { settingsOf } from '../office/settings.server.ts';
import { customerOf } from '../partitions.ts';
import { type Group, Groups } from '../places/groups.ts';
import { eldestFirst, HighScoreHelpers } from '../play/ranking.ts';
import { mailScores } from '../play/scores-mail.ts';
import { Teams } from '../play/teams.ts';
import { Uploads } from '../play/uploads.ts';
import { sendAuthorsMail } from './authors-mails.server.ts';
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

/** What the mails of a group have in common. */
async function resultsOf(group: Group) {
  const { gameTypeSendPhotos: photos, gameTypeSendScoresBcc: bcc } = group.game.genericProperties;
  const site = ownAddress();
  const teams = await Teams.find(
    { groupId: group._id },
    { ...eldestFirst, fields: ['teamName', 'teamPlayerCount', 'teamLanguage', 'fields', 'properties'] },
  );
  const uploads = photos === 'none' ? [] : await Uploads.find({ groupId: group._id }, { sort: { created: -1 } });
  const pictures = uploads.flatMap(({ teamId, fileInfo: { url, subDirectory } }) =>
    url && !subDirectory?.includes('video') ? { teamId, url: new URL(url, site).href } : [],
  );
  const ranking = HighScoreHelpers.prepareData(teams);
  const logo = await logoOf(group);
  const from = await senderOf(group);

  const mail = async (teamId: string | undefined, language: string | undefined, address: string) => {
    const team = teams.find(({ _id }) => _id === teamId);
    const isAll = !photos || photos === 'all';
    const query = new URLSearchParams({ token: group.publicToken ?? '', ...(teamId && { teamId }) });
    const results = {
      group,
      teamId,
      ranking,
      photos: pictures.filter(picture => isAll || picture.teamId === teamId).map(({ url }) => url),
      page: group.publicToken && `${site}${routes.results}?${query}`,
      logo: logo && new URL(logo, site).href,
    };
    const composed = gameMail(results, language || team?.teamLanguage || group.groupLanguages[0] || 'en');
    await sendAuthorsMail({
      owner: group.game.user,
      customer: customerOf(group),
      mail: { ...composed, from, to: address, ...(bcc && { bcc }) },
    });
  };
  return { teams, mail };
}

/**
 * Mails what a team reached, or the group where none is named, in the team's language unless another is. The mail is
 * composed at once and sent later. False when there is no such group or team, or the addresses are none.
 */
export async function sendMailWithGameData(
  groupId: string,
  teamId: string | null | undefined,
  language: string | null | undefined,
  addresses: string,
): Promise<boolean> {
  const group = await Groups.findOne(groupId);
  if (!group || !isAddressList(addresses)) return false;
  const { teams, mail } = await resultsOf(group);
  if (teamId && !teams.some(({ _id }) => _id === teamId)) return false;
  await mail(teamId ?? undefined, language ?? undefined, addresses);
  return true;
}

/** Mails all who take part: each team that gave an address, or the fixed addresses where the author named some. */
export async function sendMailWithGameDataToAll(groupId: string): Promise<void> {
  const group = await Groups.findOne(groupId);
  if (!group) return;
  const { gameTypeSendScoresTo: to, gameTypeSendScoresToAddress: fixed } = group.game.genericProperties;
  const { teams, mail } = await resultsOf(group);
  const receivers: { teamId?: string; language?: string; addresses: string }[] =
    to === 'fixed'
      ? Object.entries(fixed ?? {}).map(([language, addresses]) => ({ language, addresses }))
      : teams.map(({ _id, teamLanguage, fields }) => ({
          teamId: _id,
          language: teamLanguage,
          addresses: fields?.email ?? '',
        }));
  await eachAlone(receivers, async ({ teamId, language, addresses }) => {
    if (isAddressList(addresses)) await step(() => mail(teamId, language, addresses));
  });
}

mailScores.serve(async (groupId, teamId, language, address) => {
  await sendMailWithGameData(groupId, teamId, language, address);
});

operations.sendMailWithGameData.serve(async (call, groupId, teamId, language, addresses) => {
  const refusal = 'sendMailWithGameData - Unauthorized';
  await requireGroup(call, groupId, ['root', 'admin', 'gameleader'], 403, refusal);
  refuseUnless(
    await sendMailWithGameData(groupId, teamId, language, addresses),
    422,
    told('register_email_warning', {}, 'Invalid Email address'),
  );
});

operations.sendMailWithGameDataToAll.serve(async (call, groupId) => {
  await requireGroup(call, groupId, ['root', 'admin'], 403, 'sendMailWithGameDataToAll - Unauthorized');
  await sendMailWithGameDataToAll(groupId);
});
