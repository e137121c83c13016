import { i18n } from '#core/i18n/i18n.ts';
import { dateTag, languageOf } from '#core/i18n/text-languages.ts';
import { translatePrioritized } from '#core/languages.ts';
import { writeAccessLink } from '#core/login-code.ts';
import { sendMail } from '#platform/server/mail.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { isAddressList } from '../content/end-of-game-email.ts';
import { sendByTemplate } from '../mails/mail-service.server.ts';
import { button, MailTemplates, ownAddress, paragraph } from '../mails/mail-templates.server.ts';
import { writeGameDay } from '../places/game-day.ts';
import type { Group } from '../places/groups.ts';
import type { Guest } from './booked-carts.server.ts';
import type { GameSetting } from './booking.ts';

/** The guest's language where the group has it, else English, which most can read. */
function languageFor({ groupLanguages }: Group, { language }: Guest): string {
  const wishes = [languageOf(language), 'en'];
  return wishes.find(wish => groupLanguages.includes(wish)) ?? groupLanguages[0] ?? 'en';
}

/** Mails the person who booked how to open the game, where the setting wants it. */
export async function mailCode(group: Group, guest: Guest, setting: GameSetting | undefined): Promise<void> {
  const { groupSendEmail, groupMailTemplate } = setting?.gameSettings ?? {};
  const to = guest.email ?? '';
  if (!groupSendEmail || !isAddressList(to)) return;
  const { groupAccessCode: accessCode, groupName, groupGameDate, game } = group;
  const language = languageFor(group, guest);
  const gameName = game.gameName[language] || translatePrioritized(game.gameName);
  const gameDate = writeGameDay(groupGameDate);
  const link = writeAccessLink(ownAddress(), accessCode, language);

  const subject = i18n.__('booking_mail_subject', { game: gameName }, language);
  // Game days begin at 00:00 UTC, wherever the server stands.
  const asDay = { dateStyle: 'long', timeZone: 'UTC' } as const;
  const lastDay = new Date(groupGameDate * 1000).toLocaleDateString(dateTag(language), asDay);
  const text = i18n.__('booking_mail_text', { date: lastDay }, language);
  const code = i18n.__('booking_mail_code', { code: accessCode }, language);
  const content = paragraph(text) + button(i18n.__('booking_mail_button', {}, language), link) + paragraph(code);
  const own = {
    subject,
    text: [text, link, code].join('\n\n'),
    html: MailTemplates.defaultEmail({ subject: escapeHtml(subject), header: escapeHtml(gameName), content, language }),
  };
  const templateId = groupMailTemplate?.templateId?.[language];
  if (!templateId || templateId === 'none') return sendMail({ ...own, to });
  return sendByTemplate({ to, templateId, model: { gameName, groupName, accessCode, gameDate, link }, otherwise: own });
}
