import { i18n } from './i18n/i18n.ts';

/** The parts of the end-of-game mail; a missing setting counts as sent. */
interface SendingSettings {
  gameTypeSendPhotos?: string;
  gameTypeSendScores?: string;
}

/** Whether each team gets the scores or photos of all: otherwise its own alone, or none. */
export const isForAll = (setting: string | undefined): boolean => !setting || setting === 'all';

/** A text of the end-of-game e-mail or about it, naming what the game sends. */
export function getSendEndEmailText(
  mainTextKey: Parameters<typeof i18n.__>[0],
  { gameTypeSendPhotos, gameTypeSendScores }: SendingSettings,
  language?: string,
): string | undefined {
  const sent =
    gameTypeSendPhotos === 'none'
      ? 'email_what_scores'
      : gameTypeSendScores === 'none'
        ? 'email_what_photos'
        : 'email_what_all';
  return i18n.__(mainTextKey, { what: i18n.__(sent, {}, language) }, language);
}
