import type { Texts } from '#core/languages.ts';
import { isAddressList } from '#model/content/end-of-game-email.ts';
import type { GameTypeSettings } from '#model/content/game-types.ts';
import { textsIn } from '../editor-texts.ts';
import type { EmailSenders } from '../email-senders.ts';

const m = 'admin_gametype_send_score_email';

/** The parts that the mail can bring and its times, with their texts. The first one stands for a missing setting. */
export const choices = {
  gameTypeSendPhotos: { all: `${m}_photos_all`, own: `${m}_photos_own`, none: `${m}_photos_none` },
  gameTypeSendScores: { all: `${m}_scores_all`, own: `${m}_scores_own`, none: `${m}_scores_none` },
  gameTypeSendScoresOn: { both: `${m}_on_both`, 'game-end': `${m}_on_end`, 'archive-group': `${m}_on_archive` },
} as const;
export type Choice = keyof typeof choices;

/** The choice that any other text stands for in stored games. */
const otherwise: Record<Choice, string> = {
  gameTypeSendPhotos: 'own',
  gameTypeSendScores: 'own',
  gameTypeSendScoresOn: 'both',
};

const textFields = [
  'gameTypeSendScoresSubject',
  'gameTypeSendScoresBody',
  'gameTypeSendScoresCTA',
  'gameTypeSendScoresLink',
  'gameTypeSendScoresLinkText',
  'gameTypeSendScoresOnboardingText',
  'gameTypeSendScoresToAddress',
] as const;

export type EmailValues = Record<(typeof textFields)[number], Texts> &
  Record<Choice, string> & {
    gameTypeSendScoresTo: 'participants' | 'fixed';
    gameTypeSendScoresFromName: string;
    gameTypeSendScoresFromEmail: string;
    gameTypeSendScoresBcc: string;
  };

type Recipients = Pick<EmailValues, 'gameTypeSendScoresTo'>;

/** Whether a choice is open: fixed addresses get one mail at the archiving, and a ranking needs its properties. */
export function isOpenTo(
  field: Choice,
  option: string,
  { gameTypeSendScoresTo }: Recipients,
  hasRankingProperties: boolean,
): boolean {
  if (field === 'gameTypeSendScores' && option !== 'none' && !hasRankingProperties) return false;
  if (gameTypeSendScoresTo !== 'fixed') return true;
  return field === 'gameTypeSendScoresOn' ? option === 'archive-group' : option !== 'own';
}

/** The three choices after the mail's receivers have changed: the first that is open to them. */
export function setDepValues(to: Recipients, hasRankingProperties: boolean): Record<Choice, string> {
  const first = (field: Choice) =>
    Object.keys(choices[field]).find(option => isOpenTo(field, option, to, hasRankingProperties)) ?? '';
  return {
    gameTypeSendPhotos: first('gameTypeSendPhotos'),
    gameTypeSendScores: first('gameTypeSendScores'),
    gameTypeSendScoresOn: first('gameTypeSendScoresOn'),
  };
}

export function valuesOf(
  settings: GameTypeSettings,
  senders: EmailSenders,
  hasRankingProperties: boolean,
): EmailValues {
  const { gameTypeSendScoresTo = 'participants', gameTypeSendScoresFromEmail: sender = 'default' } = settings;
  const fallback = setDepValues({ gameTypeSendScoresTo }, hasRankingProperties);
  const choice = (field: Choice) => {
    const stored = settings[field]?.toLowerCase();
    if (!stored) return fallback[field];
    return stored in choices[field] ? stored : otherwise[field];
  };
  return {
    gameTypeSendPhotos: choice('gameTypeSendPhotos'),
    gameTypeSendScores: choice('gameTypeSendScores'),
    gameTypeSendScoresOn: choice('gameTypeSendScoresOn'),
    gameTypeSendScoresTo,
    gameTypeSendScoresFromName: settings.gameTypeSendScoresFromName ?? senders.name ?? '',
    gameTypeSendScoresFromEmail: senders.emails.find(one => one.toLowerCase() === sender.toLowerCase()) ?? sender,
    gameTypeSendScoresBcc: settings.gameTypeSendScoresBcc ?? '',
    ...(Object.fromEntries(textFields.map(field => [field, settings[field] ?? {}])) as Record<
      (typeof textFields)[number],
      Texts
    >),
  };
}

/** The languages in which the mail goes out to fixed addresses. */
export const mailToLangs = (addresses: Texts): string[] =>
  Object.entries(addresses).flatMap(([language, list]) => (isAddressList(list) ? [language] : []));

/** The record that a save sends. */
export function recordOf(values: EmailValues, languages: readonly string[]): EmailValues {
  const texts = textFields.map(field => [field, textsIn(languages, values[field])]);
  const addresses = Object.entries(textsIn(languages, values.gameTypeSendScoresToAddress));
  return {
    ...values,
    ...Object.fromEntries(texts),
    // Without any address nobody would get the mail, and the author should hear of it.
    gameTypeSendScoresToAddress: Object.fromEntries(addresses.filter(([, list]) => list.trim())),
  };
}
