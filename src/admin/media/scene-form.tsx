import { Image, Stack, TextInput } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import type { InEach } from '#admin/actions/media/media-forms.ts';
import { selectedLangs } from '#admin/gametype/editor-state.ts';
import { writtenIn } from '#admin/gametype/editor-texts.ts';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { FormEnd } from '#admin/ui/form-end.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { SimpleFilePicker } from '#admin/ui/simple-file-picker.tsx';
import type { UnsavedForm } from '#admin/ui/unsaved.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { languageTag } from '#core/i18n/text-languages.ts';
import type { Texts } from '#core/languages.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { useWork } from '#ui/kit/work.ts';
import { SendingProgress } from './sending-progress.tsx';

const kinds = {
  ar: {
    caption: 'admin_ar_tracker_button_caption',
    otherwise: 'player_assignments_ar_enter',
    select: 'admin_ar_overlay_image_file_select_button',
    replace: 'admin_ar_overlay_image_file_replace_button',
    maxFileSize: 3,
    noResize: false,
  },
  vr: {
    caption: 'admin_vr_button_caption',
    otherwise: 'player_assignments_vr_enter',
    select: 'admin_vr_overlay_image_file_select_button',
    replace: 'admin_vr_overlay_image_file_replace_button',
    maxFileSize: 15,
    noResize: true,
  },
} as const;

/** The most letters that fit on a phone's button. */
const maxCaption = 23;

interface SceneFormProps {
  kind: keyof typeof kinds;
  /** The name under which typed captions stay until they are saved. */
  about: string;
  readOnly: boolean;
  pictureLabel: string;
  /** The pictures that are stored; without one, a picture has to be chosen. */
  pictures: InEach<string>;
  storedButton: Texts | undefined;
  progress: number | undefined;
  /** The text that says why a picture can't be taken: it is chosen no longer then. */
  refusal?(picture: File): Promise<string | undefined>;
  /**
   * Gets the chosen picture, if there is one, with the language in which it was chosen, and the captions of the button.
   * Each chosen picture is saved by itself.
   */
  save(picture: File | undefined, language: string, button: Texts): Promise<void>;
  /** The form of the fields above the picture, which are saved with it. */
  others?: UnsavedForm;
  children?: ReactNode;
}

/** The picture of a scene, and the button with which players open it. */
export const SceneForm = observer((props: SceneFormProps) => {
  const { kind, about, readOnly, pictureLabel, pictures, storedButton, progress, refusal, save, others, children } =
    props;
  const { caption, otherwise, select, replace, maxFileSize, noResize } = kinds[kind];
  const languages = clientState.get(selectedLangs);
  const language = clientState.get(editingLang) ?? '';
  const { isBusy, run } = useWork();
  const [refusals, setRefusals] = useState(0);
  const [isMissing, setMissing] = useState(false);
  const captions = useOfficeForm<Record<string, string>>({ about, stored: { ...storedButton }, isBusy });

  // Where each language has a picture, each has a field of its own, and keeps it while another one shows.
  const place = '' in pictures ? '' : language;
  const stored = pictures[place];
  const pictureOf = (code: string) => captions.getFileProps(`picture ${code}`);
  const { chosen, onChange: choosePicture } = pictureOf(place);
  const chosenPictures = Object.keys(pictures).flatMap(code => {
    const { chosen: picture } = pictureOf(code);
    return picture instanceof File ? { code, picture } : [];
  });
  // The page may still ask the author something before it stores a picture: it is sent when another one is stored.
  const shown = useRef(pictures);
  useEffect(() => {
    for (const { code } of chosenPictures) {
      if (shown.current[code] !== pictures[code]) pictureOf(code).onChange(undefined);
    }
    shown.current = pictures;
  });

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The dialog stands within the form of the action, which must not be sent.
    event.stopPropagation();
    const hasPicture = chosenPictures.length > 0 || !!stored;
    setMissing(!hasPicture);
    if (!hasPicture) return;
    void run(async () => {
      for (const { code, picture } of chosenPictures) {
        const reason = await refusal?.(picture);
        if (!reason) continue;
        pictureOf(code).onChange(undefined);
        setRefusals(refusals + 1);
        throw new Error(reason);
      }
      const typed = captions.getValues();
      // Captions in hidden languages are sent, too: a Location or group may get these back.
      const button = writtenIn(Object.keys(typed), typed);
      for (const { code, picture } of chosenPictures) await save(picture, code, button);
      if (!chosenPictures.length) await save(undefined, language, button);
    });
  };

  const all = {
    isUnsaved: captions.isUnsaved || !!others?.isUnsaved,
    discard() {
      captions.discard();
      others?.discard();
    },
  };
  return (
    <form onSubmit={submit} noValidate>
      <Stack>
        <EditingLanguage languages={languages} />
        {children}
        {stored && <Image src={stored} alt={pictureLabel} mah={160} w="auto" maw="100%" fit="contain" radius="md" />}
        {!readOnly && (
          <SimpleFilePicker
            key={`${place} ${refusals}`}
            label={pictureLabel}
            buttonText={i18n.__(stored ? replace : select)}
            fileTypeExtensions=".png, .jpg"
            fileTypeMimeTypes={['image/png', 'image/jpeg']}
            maxFileSize={maxFileSize}
            noResize={noResize}
            required={!stored}
            error={isMissing && !chosen && i18n.__('admin_fileupload_fileselect_hint')}
            chosen={chosen}
            selectedHandler={choosePicture}
          />
        )}
        <SendingProgress progress={progress} />
        <TextInput
          label={i18n.__(caption)}
          placeholder={i18n.__('admin_gametype_assignment_button_placeholder', {
            default: i18n.__(otherwise, {}, language),
          })}
          lang={languageTag(language)}
          maxLength={maxCaption}
          disabled={readOnly}
          value={captions.values[language] ?? ''}
          onChange={({ currentTarget }) => captions.setFieldValue(language, currentTarget.value)}
        />
        {!readOnly && <FormEnd form={all} isBusy={isBusy} />}
      </Stack>
    </form>
  );
});
