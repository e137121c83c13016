import { Quiet } from '#admin/ui/quiet.tsx';
import { oneCall } from '#allowances.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import './speech-form.css';
import { Alert, Button, Loader, NativeSelect, Stack } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useEffect, useState } from 'react';
import { isSure } from '#admin/ui/is-sure.ts';
import { Markup } from '#admin/ui/markup.tsx';
import { MultiSelect } from '#admin/ui/multi-select.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { Section } from '#admin/ui/section.tsx';
import { SpeechMissing } from '#admin/ui/speech-missing.tsx';
import { deploymentLanguages } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { PushableLocation } from '#model/push/push-operations.ts';
import {
  getAvailableVoices,
  getSettingsTTSVoices,
  initiatePushTTS,
  setTTSVoices,
  type VoiceList,
} from '#model/speech/speech-operations.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { useWork } from '#ui/kit/work.ts';
import { asOptions, idsOf } from './push-form.tsx';
import {
  blockedUntil,
  detailed,
  idOf,
  localMoment,
  minutesToSpeak,
  type SpeechRequest,
  type Styles,
  type Voices,
} from './speech-rules.ts';

/** The last request for speech from this device, whoever made it. */
const lastTTSPush = stateKey<SpeechRequest>('lastTTSPush', { keep: 'device' });

/** When more speech can be asked for, if it can't be now: in milliseconds since the epoch. */
export const speechBlockedUntil = (): number | undefined => blockedUntil(clientState.get(lastTTSPush));

/** The account's voices, or else those of the deployment, and those that the speech service offers. */
function useVoices() {
  const { ttsVoices, ttsVoiceStyles } = pageClient().user?.profile ?? {};
  const [stored, setStored] = useState<{ voices: Voices; styles: Styles }>({
    voices: ttsVoices ?? {},
    styles: ttsVoiceStyles ?? {},
  });
  const form = useOfficeForm({ about: null, stored, isBusy: false });
  const [offered, setOffered] = useState<VoiceList>({});
  const hasOwn = !!ttsVoices;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when speech is switched on.
  useEffect(() => {
    if (!hasOwn) getSettingsTTSVoices().then(voices => setStored({ ...stored, voices }), console.warn);
    getAvailableVoices().then(setOffered, console.warn);
  }, []);
  return { form, offered };
}

const noVoice = { value: '', label: '–' };
const usualStyle = 'default';

/** The voice of each language, and its way to tell a text. */
const VoiceTable = observer((props: ReturnType<typeof useVoices>) => {
  const { form, offered } = props;
  const { voices, styles } = form.values;
  const { isBusy, run } = useWork();
  const languages = deploymentLanguages();
  const save = () =>
    run(async () => {
      if (await setTTSVoices(voices, styles)) await tell({ kind: 'success', title: fixed.voicesSaved });
    });

  const row = (language: string) => {
    const voice = voices[language];
    const options = [...(offered[language]?.voices ?? [])].sort((a, b) => a.label.localeCompare(b.label));
    const ways = typeof voice === 'object' ? (voice.styles ?? []) : [];
    return (
      <li key={language}>
        <span>{language}</span>
        <NativeSelect
          id={`voice-${language}`}
          aria-label={`${i18n.__('admin_push_voice_caption')}: ${language}`}
          data={[...(voice ? [] : [noVoice]), ...options.map(({ value, label }) => ({ value, label }))]}
          value={idOf(voice) ?? ''}
          onChange={({ currentTarget }) =>
            form.setFieldValue('voices', detailed({ ...voices, [language]: currentTarget.value }, offered, languages))
          }
        />
        <NativeSelect
          id={`voiceStyle-${language}`}
          aria-label={`${i18n.__('admin_push_voice_style_caption')}: ${language}`}
          data={voice ? [usualStyle, ...ways] : []}
          value={styles[language] ?? usualStyle}
          onChange={({ currentTarget: { value } }) =>
            form.setFieldValue('styles', { ...styles, [language]: value === usualStyle ? null : value })
          }
        />
      </li>
    );
  };
  return (
    <Section title={i18n.__('admin_push_voices_caption')}>
      <ul className="voices">{languages.map(row)}</ul>
      <Button
        id="saveVPL"
        variant="default"
        style={{ alignSelf: 'start' }}
        loading={isBusy}
        disabled={languages.some(language => !voices[language])}
        onClick={save}
      >
        {i18n.__('admin_save_button')}
      </Button>
    </Section>
  );
});

interface SpeechFormProps {
  gameTypeName: string;
  /** The languages of the game type. */
  languages: readonly string[];
  /** The Locations that speak, once they are known. */
  locations: readonly PushableLocation[] | undefined;
  isProcessing: boolean;
}

/** Has texts of Locations spoken anew. */
export const SpeechForm = observer(({ gameTypeName, languages, locations, isProcessing }: SpeechFormProps) => {
  const speech = useVoices();
  const { run } = useWork();
  const form = useOfficeForm<{ locations: readonly string[]; languages: readonly string[] }>({
    about: null,
    stored: { locations: ['all'], languages: [] },
    isBusy: false,
  });
  const { locations: chosenLocations, languages: chosenLanguages } = form.values;
  const blocked = speechBlockedUntil();

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!locations?.length || speechBlockedUntil()) return;
    const ids = idsOf(chosenLocations, locations);
    const isCount = chosenLanguages.length >= 1 && chosenLanguages.length <= oneCall.spokenLanguages;
    if (!isCount) return tell({ kind: 'error', title: fixed.selectLanguages });
    if (!ids.length) return tell({ kind: 'error', title: fixed.selectLocation });
    const [least, most] = minutesToSpeak(ids.length, chosenLanguages, speech.form.values.voices, speech.offered);
    const duration = `${least} - ${most}`;
    const warning = i18n.__('admin_push_tts_submit_confirm', { duration });
    if (!(await isSure(warning, i18n.__('admin_push_confirm')))) return;
    clientState.set(lastTTSPush, { lastPush: Math.floor(Date.now() / 1000), blockForMinutes: most });
    await run(async () => {
      await initiatePushTTS(ids, [...chosenLanguages]);
      await tell({
        kind: 'success',
        title: i18n.__('admin_push_tts_submitted_confirm_header'),
        text: i18n.__('admin_push_tts_submitted_confirm_text', { duration }),
      });
    });
  };
  return (
    <Stack component="form" id="push" onSubmit={submit}>
      <SpeechMissing />
      {blocked && (
        <Alert color="yellow">
          {i18n.__('admin_push_tts_submit_blocked_warning', { ttsNextPush: localMoment(blocked) })}
        </Alert>
      )}
      <VoiceTable {...speech} />
      <Section
        title={i18n.__('admin_push_locations_caption')}
        note={<Markup text={i18n.markup('admin_push_locations_help_text', { gameTypeName })} />}
      >
        {!locations && <Loader size="sm" />}
        {locations?.length === 0 && <Quiet>{i18n.__('admin_push_no_updates')}</Quiet>}
        {!!locations?.length && (
          <MultiSelect
            name="ttsLocations"
            label={i18n.__('admin_push_locations_pick_label')}
            options={asOptions(locations)}
            selectAll
            selectAllLabel={i18n.__('admin_push_actions_all_locations_label')}
            {...form.getInputProps('locations')}
            disabled={isProcessing}
          />
        )}
      </Section>
      <Section title={i18n.__('admin_push_tts_caption')}>
        <MultiSelect
          name="languages"
          label={i18n.__('admin_push_tts_pick_label')}
          options={languages.map(language => ({ value: language, label: language }))}
          maxOptions={oneCall.spokenLanguages}
          {...form.getInputProps('languages')}
          disabled={isProcessing}
        />
      </Section>
    </Stack>
  );
});
