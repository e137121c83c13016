/*
 * Defines the settings of the mail sent at the end of a game, and the operation that stores them
 * with a game type. The table of rules yields the schema of a request, and the schema yields the
 * keys by which settings are merged. A request carries the new values and those from which the
 * editor began; both are merged with the stored settings, the result is checked, and then the
 * merging is repeated on the draft that is stored. The check of the sender and the offer of
 * senders are declared here but served elsewhere.
 */
import { z } from 'zod';
import { isMailAddress } from '#core/contact-address.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { told } from '#core/i18n/refusals.ts';
import { languageName } from '#core/i18n/text-languages.ts';
import { mergedOver } from '#core/merging.ts';
import { validateURL } from '#core/patterns.ts';
import { id, orNothing, text as shortText } from '#platform/shared/arguments.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { asStored } from '#platform/shared/shapes.ts';
import { refuseUnless } from '../access.ts';
import { type EndOfGameEmailSettings, type GameTypeSettings, GameTypes } from './game-types.ts';
import { ownGameType } from './ownership.ts';
import { began, optional, orEmpty, orNull, type StoredRulesOf, schemasOf, text, texts } from './setting-rules.ts';
import type { Texts } from './texts.ts';

const one = optional({ ...text, schema: shortText() });
/**
 * Left out of a request, such a text is read as {}, so that code which goes through its languages
 * finds a record.
 */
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
/**
 * The switch gameTypeSendEndEmail is left out: a request can't set it, as
 * updateGameTypeEmailDetails turns it on by itself.
 */
const sentDetails = z.object(schemasOf(emailSettings));

/** All settings of the mail, the switch among them. */
export const endOfGameEmailKeys = ['gameTypeSendEndEmail', ...sentDetails.keyof().options] as const;

/** Whether a text is a list of up to three addresses between commas: only such a one is stored and written to. */
export const isAddressList = (typed: string): boolean => {
  const addresses = withoutBlanks(typed).split(',');
  return typed.length <= 256 && addresses.length <= 3 && addresses.every(isMailAddress);
};
const withoutBlanks = (typed: string) => typed.replace(/\s/g, '');

const howToList = 'a comma to delimit a maximum of 3 e-mail addresses';
const example = '(e.g. info@example.com, office@example.com)';

/**
 * Goes through the languages of the links, not those of their texts: a text without a link is no
 * reason to refuse.
 */
function checkLinks(links: Texts, linkTexts: Texts): void {
  for (const [language, link] of Object.entries(links)) {
    const refuseFor = (text: TextKey, reason: string) => told(text, { language: languageName(language) }, reason);
    refuseUnless(
      link.length <= 2083,
      403,
      refuseFor(
        'admin_gametype_send_score_email_link_long',
        `Link URL is too long (max 2083 characters) - Language ${language}`,
      ),
    );
    // Compares within one language: a link for "nl" with a text for "en" alone is refused, and the
    // message names "nl". An empty link needs no text.
    refuseUnless(
      !link || !!linkTexts[language],
      403,
      refuseFor(
        'admin_gametype_send_score_email_link_text_error',
        `Link Text is required when providing an extra link - Language ${language}`,
      ),
    );
    refuseUnless(
      validateURL(link),
      403,
      refuseFor(
        'admin_gametype_send_score_email_link_error',
        `Invalid Link URL (must start with https://) - ${language}`,
      ),
    );
  }
}

function checkFixedAddresses(lists: Texts): void {
  refuseUnless(
    Object.keys(lists).length > 0,
    403,
    told(
      'admin_gametype_send_score_email_addresses_missing',
      {},
      `No to address found - fill at least a to address for one language. Use ${howToList} ${example}`,
    ),
  );
  for (const [language, list] of Object.entries(lists)) {
    refuseUnless(
      !list || isAddressList(list),
      403,
      told(
        'admin_gametype_send_score_email_addresses_error',
        { typed: list },
        `To address invalid - use ${howToList} ${example} - Language: ${language}`,
      ),
    );
  }
}

/** Refuses a sender that the caller's customer may not use. */
export const refuseForeignSender = serverWork<[sender: string | undefined]>('refuseForeignSender');

/** The senders from which a customer may choose, and the name that they show unless an author gives another. */
export const getFromInfo = serverOperation(
  'getFromInfo',
  [orNothing(shortText())],
  answers<{ emails: string[]; name: string }>(),
);

/** The settings as they are stored: without blanks in lists of addresses, and with what counts for their receivers. */
function storedDetails(details: z.output<typeof sentDetails>): z.output<typeof sentDetails> {
  // One kind of receiver excludes the settings of the other. For "fixed", the addresses are kept
  // without blanks and the onboarding text becomes null; otherwise the addresses become null and
  // the onboarding text stays as it was sent. A missing Bcc is stored as an empty text.
  const { gameTypeSendScoresTo: to, gameTypeSendScoresToAddress, gameTypeSendScoresBcc = '' } = details;
  const lists = Object.entries(gameTypeSendScoresToAddress ?? {});
  return {
    ...details,
    gameTypeSendScoresBcc: withoutBlanks(gameTypeSendScoresBcc),
    ...(to === 'fixed'
      ? {
          gameTypeSendScoresToAddress: Object.fromEntries(
            lists.map(([language, list]) => [language, withoutBlanks(list)]),
          ),
          gameTypeSendScoresOnboardingText: null,
        }
      : { gameTypeSendScoresToAddress: null }),
  };
}

export const updateGameTypeEmailDetails = operation(
  'updateGameTypeEmailDetails',
  [orNothing(id), sentDetails.extend({ before: began(sentDetails) })],
  async (call, gameTypeId, { before, ...sent }) => {
    // May find nothing. The checks up to the one for a missing game type therefore have to cope
    // with undefined, and faults in the settings are reported before it.
    const gameType = await GameTypes.findOne(gameTypeId ?? '');
    // Kept as a function because it is needed twice: for the settings as read now, which are
    // checked, and for those of the draft when storing.
    const over = (settings: GameTypeSettings) => mergedOver(sent, before, settings, sentDetails.keyof().options);
    const changed = over(gameType?.genericProperties ?? {});
    const { gameTypeSendScoresFromEmail: sender, gameTypeSendScoresTo: to, gameTypeSendScoresBcc: bcc = '' } = changed;
    // A copied game has that of its original.
    const isStored = !!sender && sender === gameType?.genericProperties.gameTypeSendScoresFromEmail;
    // A sender that is already stored passes without a look at the customer's list, so other
    // settings can still be saved after that list has changed. A missing sender does go to the
    // check, which refuses it.
    if (!isStored) await refuseForeignSender(sender);
    // This and the following checks look at the merged settings, not at what was sent, since the
    // merged ones are what the game type will hold.
    refuseUnless(
      changed.gameTypeSendScores !== 'none' || changed.gameTypeSendPhotos !== 'none',
      403,
      told('admin_gametype_send_score_email_error'),
    );
    checkLinks(changed.gameTypeSendScoresLink, changed.gameTypeSendScoresLinkText);
    // The same 25 characters to which getFromInfo shortens the name that it suggests, so a
    // suggestion fits.
    refuseUnless(
      (changed.gameTypeSendScoresFromName ?? '').length <= 25,
      403,
      told('admin_gametype_send_score_email_from_name_error', {}, 'Sender name is too long (max 25 characters)'),
    );
    refuseUnless(to === 'fixed' || to === 'participants', 403, 'Invalid request - To');
    if (to === 'fixed') checkFixedAddresses(changed.gameTypeSendScoresToAddress ?? {});
    refuseUnless(
      !bcc || isAddressList(bcc),
      403,
      told(
        'admin_gametype_send_score_email_addresses_error',
        { typed: bcc },
        `Bcc invalid - use ${howToList} ${example}`,
      ),
    );
    refuseUnless(
      !!gameType,
      403,
      told('admin_gametype_send_score_email_first_save', {}, 'Save the Application before applying Email details'),
    );
    // The await inside the parentheses matters: a promise itself is truthy, and the check would
    // let everyone pass.
    refuseUnless(!!(await ownGameType(call, gameType._id)), 302, 'Unauthorized - not your application');

    await GameTypes.update(gameType._id, draft => {
      // Merges over the draft instead of storing "changed", so that what the draft holds at this
      // moment counts. The switch comes last and wins: saving the details turns the mail on.
      Object.assign(draft.genericProperties, storedDetails(over(draft.genericProperties)), {
        gameTypeSendEndEmail: true,
      });
      draft.version += 1;
    });
  },
);
