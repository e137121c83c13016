import { i18n } from '#core/i18n/i18n.ts';
import { writeAccessLink, writeLobbyLink } from '#core/login-code.ts';
import { route } from '#platform/server/http.ts';
import { reaches, refuseUnless } from '../access.ts';
import { ownAddress } from '../mails/mail-templates.server.ts';
import { type Group, Groups } from './groups.ts';

/** A cell of the list. A text that begins like a formula would be carried out by the program that opens the file. */
const cell = (value = ''): string => `"${value.replace(/^[=+\-@\t\r]/, "'$&").replaceAll('"', '""')}"`;

const addressOf = ({ lobbyGroup, groupName, groupAccessCode }: Group, language: string): string =>
  lobbyGroup ? writeLobbyLink(ownAddress(), groupName, language) : writeAccessLink(ownAddress(), groupAccessCode);

route('GET', '/admin/csv/:groupIds', async ({ params, user }) => {
  const person = await user();
  const groupIds = [...new Set(params.groupIds?.split(','))];
  const found = await Groups.find({ _id: { in: groupIds } });
  const groups = groupIds.map(groupId => found.find(({ _id }) => _id === groupId));
  const isAllowed = groups.every(group => reaches(person, group, 'root', 'admin', 'gameleader', 'api'));
  refuseUnless(isAllowed, 403, 'Please sign in as somebody who may see the logins of these groups.');

  const language = person?.adminLanguage ?? 'en';
  const header = [
    i18n.__('admin_rollout_group_username_caption', {}, language),
    i18n.__('admin_rollout_group_access_code_caption', {}, language),
    i18n.__('admin_rollout_group_host_access_code_caption', {}, language),
    i18n.__('admin_rollout_group_address_caption', {}, language),
  ];
  // Programs read this list: what joins it comes last.
  const rows = groups.map(group => [
    ...[group?.groupName, group?.groupAccessCode, group?.groupHostCode],
    group && addressOf(group, language),
  ]);
  // Where numbers have a decimal comma, spreadsheet programs expect semicolons between the cells.
  const between = language === 'en' ? ',' : ';';
  const lines = [header, ...rows].map(cells => `${cells.map(cell).join(between)}\r\n`);
  // Spreadsheet programs take the file for Unicode only with this mark.
  return { type: 'text/csv; charset=utf-8', fileName: 'groups.csv', body: `\uFEFF${lines.join('')}` };
});
