/*
 * Offers two ways to a sound: uploading a file, or typing a text to be spoken. Which parts appear
 * depends on the stored sound: none yet shows both ways, one without an address shows that it is
 * being processed or why it failed, and one with an address can be played, replaced and deleted.
 * The language being edited is shared client state, which this code both reads and sets.
 */
import { Alert, Group, Stack } from '@mantine/core';
import Music from 'lucide-react/icons/music';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import type { AddSoundProps } from '#admin/actions/media/media-forms.ts';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { MediumOpener } from './medium-row.tsx';
import { SoundFile, SoundPlayer } from './sound-file.tsx';
import { SpeechForm } from './speech-form.tsx';

/** The sound of an action or of a page of it: a file, or a text that the server has spoken. */
export const AddSound = observer((props: AddSoundProps) => {
  const { id = '', readOnly, existingSound, uploadMode, callbacks } = props;
  const language = clientState.get(editingLang) ?? '';
  // With a sound per language, the key remounts the forms on a change of language, so that the
  // fields start from that language's text. With one sound for all there is no key, and choosing a
  // voice keeps the typed text.
  return (
    <MediumOpener
      medium="sound"
      sign={Music}
      isStored={!!existingSound}
      readOnly={readOnly}
      caption={i18n.__(existingSound ? 'admin_soundupload_change_sound' : 'admin_soundupload_add_sound')}
      onDelete={() => callbacks.deleteCallback(id)}
    >
      {isOpen => <SoundForms key={uploadMode === 'multiple' ? language : undefined} {...props} isOpen={isOpen} />}
    </MediumOpener>
  );
});

const SoundForms = observer((props: AddSoundProps & { isOpen: boolean }) => {
  const { id = '', about, readOnly, existingSound, formData, callbacks, uploadMode, languages, empty, isOpen } = props;
  // A sound without an address is still in the making, or has failed if there is a reason.
  const { url, tts = '', lang, failed } = existingSound ?? {};
  const language = clientState.get(editingLang) ?? '';
  const form = useOfficeForm({ about, stored: { text: tts, voice: lang ?? language }, isBusy: false });
  const isForAll = uploadMode === 'one';
  // One sound for all is spoken in the voice chosen in the form; otherwise the edited language
  // decides.
  const speaks = isForAll ? form.values.voice : language;

  // Sets both: the form's voice is what a save uses, and the shared language lets other readers of
  // it follow.
  const speakIn = (clicked: string) => {
    form.setFieldValue('voice', clicked);
    clientState.set(editingLang, clicked);
  };

  return (
    <Stack>
      {!isForAll && <EditingLanguage languages={languages} empty={empty} />}
      {existingSound && !url && (
        <Alert color={failed ? 'red' : 'gray'}>
          {failed ? i18n.__('admin_tts_failed', { reason: failed }) : i18n.__('admin_tts_processing')}
        </Alert>
      )}
      {url && isOpen && <SoundPlayer url={url} />}
      {!readOnly && (!existingSound || url) && (
        <Group gap={4}>
          <SoundFile isStored={!!url} formData={formData} callbacks={callbacks} />
          {url && (
            <SignButton
              label={`${i18n.__('admin_delete_button')}: ${i18n.__('admin_sound')}`}
              sign={Trash}
              color="red"
              onClick={() => callbacks.deleteCallback(id)}
            />
          )}
        </Group>
      )}
      {(!existingSound || tts) && (
        <SpeechForm
          form={form}
          text={form.values.text}
          onChange={text => form.setFieldValue('text', text)}
          readOnly={readOnly}
          languages={isForAll ? languages : undefined}
          language={speaks}
          onLanguage={speakIn}
          save={text => callbacks.uploadCallback({ tts: text }, speaks, true)}
        />
      )}
    </Stack>
  );
});
