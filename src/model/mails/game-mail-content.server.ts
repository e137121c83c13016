import { openableAddress } from '#core/addresses.ts';
import { getSendEndEmailText, isForAll } from '#core/end-email-text.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { parseMarkdown, withoutMarks } from '#core/inline-marks.ts';
import { translatePrioritized } from '#core/languages.ts';
import { asTyped } from '#core/typed-text.ts';
import type { Mail } from '#platform/server/mail.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import type { PropertyCopy } from '../content/properties.ts';
import type { Texts } from '../content/texts.ts';
import type { Group } from '../places/groups.ts';
import type { HighscoreEntry } from '../play/ranking.ts';
import { shownName } from './account-letters.server.ts';
import { button, heading, MailTemplates, paragraph, table } from './mail-templates.server.ts';

/** The results of which the end-of-game mail tells. */
export interface GameResults {
  group: Pick<Group, 'groupName' | 'game'>;
  /** The receiving team; none for people who get the mail of the whole group. */
  teamId?: string;
  teamName?: string;
  ranking: readonly HighscoreEntry[];
  /** Addresses of photos, the newest first. */
  photos: readonly string[];
  /** The public page with all results. */
  page?: string;
  logo?: string;
}

const mostPhotos = 6;
/** The last place that the mail lists. The public page has all teams. */
const lastPlace = 10;
/** Any number of teams may share a place. */
const mostLines = 25;
const mostScores = 3;

const inLanguage = (texts: Texts | null | undefined, language: string) =>
  escapeHtml(texts?.[language] || translatePrioritized(texts));

const title = (key: 'email_what_scores' | 'email_what_photos', language: string): string => {
  const text = i18n.__(key, {}, language);
  return heading(text.charAt(0).toUpperCase() + text.slice(1));
};

function shown({ value }: PropertyCopy): string {
  if (typeof value === 'boolean') return value ? '✓' : '✗';
  return escapeHtml(String(value ?? ''));
}

const cell = (html: string, align: 'left' | 'right', style = '') =>
  `<td align="${align}" style="padding:8px 4px;border-bottom:1px solid #e5e7eb;word-break:break-word;${style}">${html}</td>`;

function scores({ ranking, teamId }: GameResults, sent: string | undefined, language: string): string {
  const isShown = ({ teamId: one, position }: HighscoreEntry, line: number) =>
    one === teamId || (isForAll(sent) && position <= lastPlace && line < mostLines);
  const lines = sent === 'none' ? [] : ranking.filter(isShown);
  const columns = lines[0]?.properties.slice(0, mostScores) ?? [];
  if (!columns.length) return '';
  const small = 'font-size:11px;color:#5d5c5c';
  // Long words break on a phone, and short ones never do. The teams' names keep some room beside three scores.
  const captionOf = (name: string) => cell(name, 'right', /[^\s]{9}/.test(name) ? small : `${small};word-break:normal`);
  const head = [
    cell('#', 'left', small),
    cell(i18n.__('player_highscores_team_caption', {}, language), 'left', `${small};width:32%;min-width:64px`),
    ...columns.map(({ propertyName }) => captionOf(inLanguage(propertyName, language))),
  ];
  const rows = lines.map(({ teamId: one, teamName, position, properties }) => {
    const size = columns.length > 2 ? 'font-size:14px;' : '';
    const own = one === teamId ? `${size}background-color:#ede9fe;font-weight:bold` : size;
    return [
      cell(String(position), 'left', own),
      cell(escapeHtml(shownName(teamName)), 'left', own),
      ...properties.slice(0, mostScores).map(property => {
        const isNumber = typeof property.value === 'number';
        return cell(shown(property), 'right', isNumber ? `${own};white-space:nowrap` : own);
      }),
    ];
  });
  const body = [head, ...rows].map(cells => `<tr>${cells.join('')}</tr>`).join('');
  return title('email_what_scores', language) + table(body);
}

function gallery({ photos, page }: GameResults, language: string): string {
  const word = i18n.__('gameleader_checks_photo_caption', {}, language);
  const pictures = photos.slice(0, mostPhotos).map((address, i) => {
    // Many programs show pictures only when they are asked to.
    const picture = `<img src="${escapeHtml(address)}" alt="${escapeHtml(word)} ${i + 1}" width="290" style="display:block;border:0;border-radius:8px;width:100%;height:auto">`;
    const link = `<a href="${escapeHtml(page ?? address)}" target="_blank">${picture}</a>`;
    return `<td width="50%" valign="top" style="padding:4px">${link}</td>`;
  });
  if (!pictures.length) return '';
  const rows = pictures.flatMap((one, i) =>
    i % 2 ? [] : `<tr>${one}${pictures[i + 1] ?? '<td width="50%"></td>'}</tr>`,
  );
  return title('email_what_photos', language) + table(rows.join(''));
}

/** The author's text with its addresses as they are: an underscore in one is no mark. */
const withAddresses = (text: string) =>
  text.replace(/[^\s*]+/g, word => {
    // Underscores at a word's end are marks around it.
    let end = word.length;
    while (word[end - 1] === '_') end--;
    const address = word.slice(0, end);
    return /.(?::\/\/|@)./.test(address) ? asTyped(address) + word.slice(end) : word;
  });

/** Composes the mail as the game's author wants it, in the receiver's language. */
export function gameMail(results: GameResults, language: string): Pick<Mail, 'subject' | 'html'> {
  const { group, page, logo, teamName } = results;
  const settings = group.game.genericProperties;
  const authored = (texts: Texts | undefined) => texts?.[language]?.trim();
  const standard = (key: 'endgame_mail_subject' | 'endgame_mail_description' | 'endgame_mail_button') =>
    getSendEndEmailText(key, settings, language) ?? '';

  const subject = withoutMarks(authored(settings.gameTypeSendScoresSubject)) || standard('endgame_mail_subject');
  // The standard text speaks of the button that follows it.
  const text = withAddresses(
    authored(settings.gameTypeSendScoresBody) || (page && standard('endgame_mail_description')) || '',
  );
  const link = openableAddress(authored(settings.gameTypeSendScoresLink));
  const linkText = authored(settings.gameTypeSendScoresLinkText);
  const receiver = teamName === undefined ? group.groupName : shownName(teamName);
  const content = [
    paragraph(`<b>${escapeHtml(receiver)}</b>`),
    paragraph(parseMarkdown(text, true)?.replaceAll('\n', '<br>')),
    scores(results, settings.gameTypeSendScores, language),
    gallery(results, language),
    page && button(withoutMarks(authored(settings.gameTypeSendScoresCTA)) || standard('endgame_mail_button'), page),
    link &&
      linkText &&
      paragraph(
        `<a href="${escapeHtml(link)}" target="_blank" style="color:#6d28d9">${parseMarkdown(linkText, true)}</a>`,
      ),
  ];
  const html = MailTemplates.defaultEmail({
    subject: escapeHtml(subject),
    header: inLanguage(group.game.gameName, language),
    logo: logo && `<img src="${escapeHtml(logo)}" alt="" height="100" style="border:0;height:100px;margin-top:28px">`,
    content: content.filter(Boolean).join(''),
    language,
    sender: settings.gameTypeSendScoresFromName || undefined,
  });
  return { subject, html };
}
