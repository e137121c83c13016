/*
 * Fills a form with the stored settings of the mail after a game and sends back what the author
 * makes of them. `valuesOf` turns settings into form values, the fields change those, and
 * `recordOf` turns them into the record that a save sends, together with the same record from
 * before the changes. The choice of receivers governs the rest: it decides which options are open,
 * and whether addresses or an onboarding text are asked for. Translated texts are shown in the
 * editing language, which is shared client state and not a value of this form.
 */
import { Alert, Divider, NativeSelect, SimpleGrid, Stack, TextInput } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useEffect } from 'react';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { FormEnd } from '#admin/ui/form-end.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { withBefore } from '#admin/ui/with-before.ts';
import { getSendEndEmailText } from '#core/end-email-text.ts';
import { i18n, textsReady } from '#core/i18n/i18n.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { isAddressList, updateGameTypeEmailDetails } from '#model/content/end-of-game-email.ts';
import type { GameType } from '#model/content/game-types.ts';
import { GameTypeProperties } from '#model/content/properties.ts';
import { clientState } from '#platform/client/page.ts';
import { Failure } from '#platform/shared/failures.ts';
import { editingLang } from '#ui/client-state.ts';
import { useWork } from '#ui/kit/work.ts';
import { languagesLacking } from '../editor-texts.ts';
import type { EmailSenders } from '../email-senders.ts';
import { languagesOf } from '../game-type-values.ts';
import {
  type Choice,
  choices,
  type EmailValues,
  isOpenTo,
  mailToLangs,
  recordOf,
  setDepValues,
  valuesOf,
} from './email-values.ts';

/** Refusals about mail are told with their code, for whoever is asked for help. */
const withCode = (failure: Error) =>
  Promise.reject(failure instanceof Failure ? new Error(`${whyFailed(failure)} [${failure.code}]`) : failure);

/**
 * The parent owns the dialog: this component fills it and says when it is done.
 */
interface EmailDetailsProps {
  /**
   * Its stored settings fill the form, and its id names both the draft and the record that a save
   * changes.
   */
  gameType: GameType;
  /** The languages of the game type, in their order. */
  languages: readonly string[];
  /**
   * May still be empty while the server's answer is on its way. The sender in the form's values is
   * offered all the same, because it is added to the list of options.
   */
  senders: EmailSenders;
  /**
   * Called after a successful save only. A failed one leaves the dialog open with what was typed.
   */
  close(): void;
}

/** The settings of the mail after a game: its content, its time and its receivers. Saving them switches the mail on. */
export const AdminEmailDetails = observer(({ gameType, languages, senders, close }: EmailDetailsProps) => {
  // `isBusy` goes to the form as well as to its end, so both know of a save that is under way.
  const { isBusy, run } = useWork();
  // One property that shows a high score is enough. Without any, 'none' is the only open choice
  // for the scores, and a description under that field tells why. The query is live, so a property
  // that is added or removed changes the choices at once.
  const hasRankingProperties =
    GameTypeProperties.live.find({ gameTypeId: gameType._id, propertyShowHighscore: true }).length > 0;
  // Worked out at each render, so it can change without a save: where no sender's name is stored,
  // it goes from '' to the name in `senders` once the server has answered.
  const stored = valuesOf(gameType.genericProperties, senders, hasRankingProperties);
  // The suffix keeps this draft apart from that of the game type's own settings, whose mark for
  // unsaved changes on the page looks for the bare id.
  const form = useOfficeForm({ name: 'emailDetails', about: `${gameType._id} e-mail`, stored, isBusy });
  const { values } = form;
  // With no language chosen yet this is '', under which no text is found: placeholders are then
  // asked for without a language, and the field for the link's text stays disabled.
  const language = clientState.get(editingLang) ?? '';

  // The usual wordings are texts of the server's.
  useEffect(() => void textsReady('server'), []);
  // The wording that stands in an empty field as its placeholder. It is made from the stored
  // settings, so what is typed here doesn't change it before a save.
  const usual = (key: Parameters<typeof getSendEndEmailText>[0]) =>
    getSendEndEmailText(key, gameType.genericProperties, language);

  // A language that was just taken from the game type keeps its mail until that is saved, too.
  const saved = [...languages, ...languagesOf(gameType)];
  // Gets the values as they were when the form was sent, and uses these to the end, even if the
  // fields change while the server works.
  const save = async (typed: EmailValues) => {
    // Both sides pass through `recordOf` with the same languages. If only one did, a text in a
    // language that is left out would look like a change of the author's.
    const record = withBefore(recordOf(typed, saved), recordOf(form.valuesBefore(), saved));
    // A function and not a promise, so that `run` starts the work itself. `withCode` rejects
    // again, so a refusal still reaches `run` as a failure, but with its code in the message.
    const store = () => updateGameTypeEmailDetails(gameType._id, record).catch(withCode);
    // A falsy result ends the save here: the draft must not count as stored, nor the dialog close,
    // when nothing was saved.
    if (!(await run(store))) return;
    // Before closing, so that the draft is no longer held to be unsaved when the dialog goes.
    form.acknowledge(typed);
    close();
  };
  // React passes a submit event up the component tree, even from a dialog that is drawn elsewhere
  // in the page.
  const submit = (event: FormEvent<HTMLFormElement>) => {
    // The dialog stands within the form of the game type, which must not be sent.
    event.stopPropagation();
    // `onSubmit` only makes the handler; it has to be called with the event as well.
    form.onSubmit(save)(event);
  };

  // Options that are closed to the present receivers stay in the list, but disabled. With 'fixed',
  // for instance, 'own' can't be chosen for photos, and of the times only 'archive-group' can. A
  // falsy description shows nothing, which lets callers write a condition in its place.
  const choose = (field: Choice, label: string, description?: string | false) => (
    <NativeSelect
      {...form.getInputProps(field)}
      label={label}
      description={description}
      data={Object.entries(choices[field]).map(([value, text]) => ({
        value,
        label: i18n.__(text),
        disabled: !isOpenTo(field, value, values, hasRankingProperties),
      }))}
    />
  );
  // Follows the typed value, not the stored one, so the fields below change as soon as the author
  // chooses.
  const isFixed = values.gameTypeSendScoresTo === 'fixed';
  const receivers = mailToLangs(values.gameTypeSendScoresToAddress);

  return (
    <form id="emailDetails" noValidate onSubmit={submit}>
      <Stack gap="sm">
        <SimpleGrid cols={{ base: 1, xs: 2 }}>
          <NativeSelect
            {...form.getInputProps('gameTypeSendScoresTo')}
            label={i18n.__('admin_gametype_send_score_email_to')}
            data={(['participants', 'fixed'] as const).map(value => ({
              value,
              label: i18n.__(`admin_gametype_send_score_email_to_${value}`),
            }))}
            onChange={({ currentTarget }) => {
              // The element's value is any string to TypeScript; the comparison narrows it to the
              // two that the form knows.
              const gameTypeSendScoresTo = currentTarget.value === 'fixed' ? 'fixed' : 'participants';
              const to = { gameTypeSendScoresTo } as const;
              // Set together, so that no render sees new receivers with choices that are closed to
              // them. From 'participants' with photos 'own' and time 'both', a change to 'fixed'
              // gives 'all' and 'archive-group'. Changing back gives the first choices again, not
              // the earlier ones.
              form.setValues({ ...to, ...setDepValues(to, hasRankingProperties) });
            }}
          />
          {choose('gameTypeSendScoresOn', i18n.__('admin_gametype_send_score_email_on'))}
          {choose('gameTypeSendPhotos', i18n.__('admin_gametype_send_score_email_photos'))}
          {choose(
            'gameTypeSendScores',
            i18n.__('admin_gametype_send_score_email_scores'),
            !hasRankingProperties && i18n.__('admin_gametype_send_score_email_scores_missing'),
          )}
        </SimpleGrid>

        {isFixed ? (
          <>
            <EditingLanguage
              languages={languages}
              empty={languages.filter(code => !isAddressList(values.gameTypeSendScoresToAddress[code] ?? ''))}
            />
            <TranslatedInput
              {...form.getInputProps('gameTypeSendScoresToAddress')}
              label={i18n.__('admin_gametype_send_score_email_to_address')}
              placeholder={i18n.__('admin_gametype_send_score_email_to_address')}
              description={i18n.__('admin_gametype_send_score_email_addresses_help')}
              maxLength={256}
            />
            {receivers.length > 0 && (
              <Alert color="gray">
                {i18n.__('admin_gametype_send_score_email_to_panel')} <strong>{receivers.join(', ')}</strong>
              </Alert>
            )}
          </>
        ) : (
          <>
            <EditingLanguage
              languages={languages}
              empty={languagesLacking(languages, values.gameTypeSendScoresOnboardingText)}
            />
            <TranslatedInput
              {...form.getInputProps('gameTypeSendScoresOnboardingText')}
              label={i18n.__('admin_gametype_send_score_email_email_onboarding_text')}
              placeholder={usual('endgame_onboarding_email_info')}
              maxLength={160}
            />
          </>
        )}

        <Divider />
        <EditingLanguage
          languages={languages}
          empty={languagesLacking(
            languages,
            values.gameTypeSendScoresSubject,
            values.gameTypeSendScoresBody,
            values.gameTypeSendScoresCTA,
          )}
        />
        <TranslatedInput
          {...form.getInputProps('gameTypeSendScoresSubject')}
          label={i18n.__('admin_gametype_send_score_email_subject')}
          placeholder={usual('endgame_mail_subject')}
        />
        <TranslatedInput
          {...form.getInputProps('gameTypeSendScoresBody')}
          label={i18n.__('admin_gametype_send_score_email_body')}
          placeholder={usual('endgame_mail_description')}
          long
        />
        <TranslatedInput
          {...form.getInputProps('gameTypeSendScoresCTA')}
          label={i18n.__('admin_gametype_send_score_email_button')}
          placeholder={usual('endgame_mail_button')}
        />
        {/* A pasted address is often confirmed with Enter, before the link has its text. */}
        <SimpleGrid cols={{ base: 1, xs: 2 }} onKeyDown={event => event.key === 'Enter' && event.preventDefault()}>
          <TranslatedInput
            {...form.getInputProps('gameTypeSendScoresLink')}
            label={i18n.__('admin_gametype_send_score_email_link')}
            placeholder="https://"
          />
          <TranslatedInput
            {...form.getInputProps('gameTypeSendScoresLinkText')}
            label={i18n.__('admin_gametype_send_score_email_link_text')}
            disabled={!values.gameTypeSendScoresLink[language]}
          />
        </SimpleGrid>

        <Divider />
        <SimpleGrid cols={{ base: 1, xs: 2 }}>
          <TextInput
            {...form.getInputProps('gameTypeSendScoresFromName')}
            label={i18n.__('admin_gametype_send_score_email_from_name')}
            maxLength={25}
          />
          <NativeSelect
            {...form.getInputProps('gameTypeSendScoresFromEmail')}
            label={i18n.__('admin_gametype_send_score_email_from_email')}
            data={[...new Set([...senders.emails, values.gameTypeSendScoresFromEmail])].map(value => ({
              value,
              label: value === 'default' ? i18n.__('admin_gametype_send_score_email_from_default') : value,
            }))}
          />
        </SimpleGrid>
        <TextInput
          {...form.getInputProps('gameTypeSendScoresBcc')}
          label={i18n.__('admin_gametype_send_score_email_bcc')}
          description={i18n.__('admin_gametype_send_score_email_addresses_help')}
        />
        <FormEnd form={form} isBusy={isBusy} />
      </Stack>
    </form>
  );
});
