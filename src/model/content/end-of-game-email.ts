import { z } from 'zod';
import { isMailAddress } from '#core/contact-address.ts';
import { told } from '#core/i18n/refusals.ts';
import { mergedOver } from '#core/merging.ts';
import { validateURL } from '#core/patterns.ts';
import { id, orNothing, text as shortText } from '#platform/shared/arguments.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { serverStep } from '#platform/shared/server-step.ts';
import { asStored } from '#platform/shared/shapes.ts';
import { refuseUnless } from '../access.ts';
import { type EndOfGameEmailSettings, GameTypes } from './game-types.ts';
import { ownGameType } from './ownership.ts';
import { began, optional, orEmpty, orNull, type StoredRulesOf, schemasOf, text, texts } from './setting-rules.ts';
import type { Texts } from './texts.ts';

const one = optional({ ...text, schema: shortText() });
const each = { ...texts, schema: texts.schema.default({}) };

/** The settings of the mail, but for the switch. */
export const emailSettings = {
  gameTypeSendScores: one,
  gameTypeSendPhotos: one,
  gameTypeSendScoresOn: one,
  gameTypeSendScoresFromEmail: one,
  gameTypeSendScoresFromName: one,
  gameTypeSendScoresBcc: one,
  gameTypeSendScoresSubject: each,
  gameTypeSendScoresBody: each,
  gameTypeSendScoresCTA: each,
  gameTypeSendScoresLink: each,
  gameTypeSendScoresLinkText: each,
  gameTypeSendScoresOnboardingText: orEmpty(orNull(texts)),
  gameTypeSendScoresTo: { ...one, shape: asStored },
  gameTypeSendScoresToAddress: orEmpty(orNull(texts)),
} satisfies StoredRulesOf<EndOfGameEmailSettings, 'gameTypeSendEndEmail'>;
const details = z.object(schemasOf(emailSettings));

/** All settings of the mail, the switch among them. */
export const endOfGameEmailKeys = ['gameTypeSendEndEmail', ...details.keyof().options] as const;

/** Whether a text is a list of up to three addresses between commas: only such a one is stored and written to. */
export const isAddressList = (typed: string): boolean => {
  const addresses = withoutBlanks(typed).split(',');
  return typed.length <= 256 && addresses.length <= 3 && addresses.every(isMailAddress);
};
const withoutBlanks = (typed: string) => typed.replace(/\s/g, '');

const howToList = 'a comma to delimit a maximum of 3 e-mail addresses';
const example = '(e.g. info@example.com, office@example.com)';

function checkLinks(links: Texts, linkTexts: Texts): void {
  for (const [language, link] of Object.entries(links)) {
    refuseUnless(link.length <= 2083, 403, `Link URL is too long (max 2083 characters) - Language ${language}`);
    refuseUnless(
      !link || !!linkTexts[language],
      403,
      `Link Text is required when providing an extra link - Language ${language}`,
    );
    refuseUnless(validateURL(link), 403, `Invalid Link URL (must start with https://) - ${language}`);
  }
}

function checkFixedAddresses(lists: Texts): void {
  refuseUnless(
    Object.keys(lists).length > 0,
    403,
    `No to address found - fill at least a to address for one language. Use ${howToList} ${example}`,
  );
  for (const [language, list] of Object.entries(lists)) {
    refuseUnless(
      !list || isAddressList(list),
      403,
      `To address invalid - use ${howToList} ${example} - Language: ${language}`,
    );
  }
}

/** Refuses a sender that the caller's customer may not use. */
export const refuseForeignSender = serverStep<[sender: string | undefined]>('refuseForeignSender');

/** The senders from which a customer may choose, and the name that they show unless an author gives another. */
export const getFromInfo = serverOperation(
  'getFromInfo',
  [orNothing(shortText())],
  answers<{ emails: string[]; name: string }>(),
);

const written = {
  gameTypeSendScoresSubject: true,
  gameTypeSendScoresBody: true,
  gameTypeSendScoresCTA: true,
  gameTypeSendScoresLink: true,
  gameTypeSendScoresLinkText: true,
} as const;

export const updateGameTypeEmailDetails = operation(
  'updateGameTypeEmailDetails',
  [orNothing(id), details.extend({ before: began(details.pick(written)) })],
  async (call, gameTypeId, { before, ...sent }) => {
    await refuseForeignSender(sent.gameTypeSendScoresFromEmail);
    refuseUnless(
      sent.gameTypeSendScores !== 'none' || sent.gameTypeSendPhotos !== 'none',
      403,
      told('admin_gametype_send_score_email_error'),
    );
    checkLinks(sent.gameTypeSendScoresLink, sent.gameTypeSendScoresLinkText);
    refuseUnless(
      (sent.gameTypeSendScoresFromName ?? '').length <= 25,
      403,
      'Sender name is too long (max 25 characters)',
    );
    const { gameTypeSendScoresTo: to, gameTypeSendScoresBcc: bcc = '' } = sent;
    refuseUnless(to === 'fixed' || to === 'participants', 403, 'Invalid request - To');
    const fixed = to === 'fixed' ? (sent.gameTypeSendScoresToAddress ?? {}) : null;
    if (fixed) checkFixedAddresses(fixed);
    refuseUnless(!bcc || isAddressList(bcc), 403, `Bcc invalid - use ${howToList} ${example}`);
    const gameType = await GameTypes.findOne(gameTypeId ?? '');
    refuseUnless(!!gameType, 403, 'Save the Application before applying Email details');
    refuseUnless(!!(await ownGameType(call, gameType._id)), 302, 'Unauthorized - not your application');

    await GameTypes.update(gameType._id, draft => {
      const changed = mergedOver(sent, before, draft.genericProperties, Object.keys(written));
      Object.assign(draft.genericProperties, changed, {
        gameTypeSendEndEmail: true,
        gameTypeSendScoresBcc: withoutBlanks(bcc),
        gameTypeSendScoresToAddress:
          fixed && Object.fromEntries(Object.entries(fixed).map(([language, list]) => [language, withoutBlanks(list)])),
        gameTypeSendScoresOnboardingText: fixed ? null : sent.gameTypeSendScoresOnboardingText,
      });
      draft.version += 1;
    });
  },
);
