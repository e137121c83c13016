/*
 * Shows the uploaders for which an action's kind and its stored media leave room, and lets the
 * author change between one medium for all languages and one for each. The record that holds the
 * media, of the action or of one page, is looked up at each render; together with the mode it
 * decides what each uploader shows. Uploaders pass their results to callbacks from two hooks, one
 * for saved actions and one for a picture that still waits. A change of mode shows first, then
 * asks about media stored the other way, and is taken back when the author cancels or storing
 * fails.
 */
import { Alert, Group, Select, Stack } from '@mantine/core';
import Info from 'lucide-react/icons/info';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { AddAR } from '#admin/media/add-ar.tsx';
import { AddSound } from '#admin/media/add-sound.tsx';
import { AddVR } from '#admin/media/add-vr.tsx';
import { ImageUploads } from '#admin/media/image-uploads.tsx';
import { SoundUploads } from '#admin/media/sound-uploads.tsx';
import { VideoEmbed } from '#admin/media/video-embed.tsx';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { ActionHome } from '#model/content/action-home.ts';
import { inputOf, rulesOf } from '#model/content/action-kinds.ts';
import type { SettingName } from '#model/content/action-settings.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { choose, tellFailure } from '#ui/kit/dialogs.tsx';
import { currentPage } from '#ui/navigation.ts';
import { featureFlag } from '#ui/rights.ts';
import { selectedLangs } from '../../gametype/editor-state.ts';
import { useActionEditor } from '../action-editor.ts';
import { draftName } from '../editing-level.ts';
import { Caption, Flag } from '../fields.tsx';
import { useInitImageCallbacks, useMediaCallbacks } from './media-callbacks.ts';
import { copyToEach, removeExistingMedia } from './media-changes.ts';
import type { FormData } from './media-forms.ts';
import {
  existing,
  existingImage,
  holderOf,
  inOtherMode,
  mediaEmptyForLanguage,
  notAlready,
  storedMode,
  type UploadMode,
} from './media-rules.ts';

/**
 * Sets exactly one id, that of the level where the action lives. For a game type it comes from the
 * page's route, for the other levels from the home itself.
 */
function formDataOf(home: ActionHome): FormData {
  if (home.level === 'gameType') return { gameTypeId: currentPage().params._id };
  return home.level === 'location' ? { gameId: home._id } : { groupId: home._id };
}

interface MediaSectionProps {
  /** The number of the page of a paged message whose media these are. Give it as the key, too. */
  pageNumber?: number;
}

/**
 * The media of an action: its kind says which there may be. They are stored at once, so a new action has none; only the
 * picture over the map waits for its first save.
 */
export const MediaSection = observer(({ pageNumber }: MediaSectionProps) => {
  const { kind, home, action, form, isReadOnly: readOnly } = useActionEditor();
  const language = clientState.get(editingLang) ?? '';
  const languages = clientState.get(selectedLangs);
  // A saved action is read from its record, because uploads go there at once and not through the
  // form. The form's values serve while there is no record.
  const settings = action?.genericProperties ?? form.values;
  const holder = holderOf(settings, pageNumber);
  // The initial mode is worked out at the first render only. Without the page number as key, the
  // mode of one page would stay on when another page shows.
  const [mode, setMode] = useState(() => storedMode(holder));
  // Both hooks run even if only one set of callbacks is used: React needs the same hooks in the
  // same order at each render, so they must stay above the early return.
  const stored = useMediaCallbacks(mode, language, pageNumber);
  const waiting = useInitImageCallbacks(mode, language);

  const isOverlay = kind === 'changemapoverlay';
  if (!action && !isOverlay) {
    return (
      <Alert color="gray" icon={<Info aria-hidden />}>
        {i18n.__('admin_media_upload_teaser')}
      </Alert>
    );
  }
  // A page takes each medium, whatever its kind lists; the media of the action itself must be
  // among the settings of its kind.
  const takes = (medium: SettingName) =>
    pageNumber !== undefined || (rulesOf(kind).settings as readonly string[]).includes(medium);
  // Depends on the mode, too: a video stored by language doesn't count under 'one', so the
  // uploaders for pictures and sound come back as soon as the mode changes.
  const hasRoomFor = notAlready(holder, mode);
  // Stays undefined while the action is new, which changeMode takes as the sign that nothing is
  // stored yet.
  const id = action?._id;
  // Pages count from 0 here, as in the drafts that browsers hold.
  const about = `${draftName({ _id: id ?? '' }, home)} ${pageNumber === undefined ? '' : pageNumber - 1}`;
  const formData = formDataOf(home);
  const empty = mediaEmptyForLanguage(holder, languages);
  const existingSound = existing(holder, 'sound', mode, language);
  const sound = { id, readOnly, formData, existingSound, callbacks: stored.soundUploadCallbacks };
  // Only an assignment has a player of its own for sounds.
  const hasSoundSettings = inputOf({ actionType: kind, genericProperties: form.values }) !== undefined;
  const sceneLanguages = mode === 'multiple' ? languages : [''];
  // A scene stored for all languages is found under each code: in the mode 'multiple' with en and
  // nl, one shared overlay gives two equal entries until it is copied or removed.
  const inEach = <M extends 'ar' | 'vr'>(medium: M) =>
    Object.fromEntries(sceneLanguages.map(code => [code, existing(holder, medium, mode, code)]));
  // Looks the place up at each call, as places shift when pages come and go: among the pages 1, 2,
  // 4, 3, page 4 stands at place 2. Callers ask only when there is a page number.
  const placeInForm = () => (form.getValues().pages ?? []).findIndex(({ page }) => page === pageNumber);
  // The path of the sound's settings in the form. For page 4 at place 2 it is pages.2.soundConfig,
  // so the loop flag is bound to pages.2.soundConfig.loop.
  const soundConfig = pageNumber === undefined ? 'soundConfig' : (`pages.${placeInForm()}.soundConfig` as const);

  // A setting that was never made counts as off, so a sound with neither of the two brings up the
  // warning at the end of the form.
  const isOn = (setting: 'autoPlay' | 'controls') => !!form.getInputProps(`${soundConfig}.${setting}`).value;

  /** Changes between one medium for all languages and one for each, and asks what becomes of the stored ones. */
  const changeMode = async (chosen: UploadMode) => {
    // Comes before the question, so the uploaders already follow the new mode while the dialog is
    // open; cancelling and failing must therefore set it back. Within this call `mode` keeps its
    // old value, which the next step needs to find the picture that showed.
    setMode(chosen);
    // The picture of a new action isn't stored yet: the one that shows becomes that of all languages.
    if (!id && chosen === 'one') form.setFieldValue('image', existingImage(holder, mode, language)[0]);
    // With a picture and a sound for all languages, a change to 'multiple' gives image and sound
    // here. With nothing left behind, the new mode simply stands and no question is asked.
    const left = id ? inOtherMode(holder, chosen) : [];
    if (!id || !left.length) return;
    const target = left.map(medium => i18n.__(`admin_${medium}`)).join(' & ');
    const isWanted = await choose(
      chosen === 'multiple'
        ? {
            kind: 'warning',
            title: i18n.__('admin_gametype_actions_media_upload_mode_replace_caption', { target }),
            text: i18n.__('admin_gametype_actions_media_upload_mode_replace_text'),
            confirm: i18n.__('admin_gametype_actions_media_upload_mode_replace_confirm'),
            cancel: i18n.__('admin_gametype_actions_media_upload_mode_replace_reject'),
          }
        : {
            kind: 'warning',
            title: i18n.__('admin_gametype_actions_media_upload_mode_lose_caption', { target }),
            text: i18n.__('admin_gametype_actions_media_upload_mode_lose_text'),
            confirm: i18n.__('admin_gametype_actions_media_upload_mode_lose_confirm'),
            cancel: i18n.__('admin_cancel_button'),
          },
    );
    const before = chosen === 'one' ? 'multiple' : 'one';
    // Toward 'multiple' there are three outcomes: true copies the shared media to each language,
    // false removes them, undefined goes back. Toward 'one' false goes back as well, so media by
    // language are removed only after a clear yes.
    if (isWanted === undefined || (chosen === 'one' && !isWanted)) return setMode(before);
    try {
      // Looked up after the answer, so it is the place in the form as it is by then. Place and
      // number are both undefined for the media of the action itself.
      const page = pageNumber === undefined ? undefined : placeInForm();
      if (chosen === 'one' || !isWanted) await removeExistingMedia(home, id, page, pageNumber);
      else await copyToEach(home, id, holder, languages, page, pageNumber);
    } catch (error) {
      // Only the mode goes back. Values that copyToEach converted before the failure stay
      // converted, since it handles them one after another.
      setMode(before);
      void tellFailure(error);
    }
  };

  // The picture's uploader doesn't ask `takes` whether the kind allows it, only whether several
  // may be added, and a map overlay keeps it even without room. The other uploaders need both the
  // kind's permission and room.
  return (
    <Stack gap="xs">
      {!isOverlay && <Caption text="admin_gametype_actions_media_caption" />}
      {/* A Location of one language may have taken over media by language: they can be given up. */}
      {(languages.length > 1 || mode === 'multiple') && (
        <Select
          aria-label={i18n.__('admin_gametype_actions_media_caption')}
          allowDeselect={false}
          disabled={readOnly}
          data={[
            { value: 'one', label: i18n.__('admin_gametype_actions_media_upload_mode_one') },
            { value: 'multiple', label: i18n.__('admin_gametype_actions_media_upload_mode_multi') },
          ]}
          value={mode}
          onChange={chosen => chosen && void changeMode(chosen)}
        />
      )}
      {mode === 'multiple' && <EditingLanguage languages={languages} empty={empty} />}
      <Group gap="xs">
        {(hasRoomFor.image || isOverlay) && (
          <ImageUploads
            id={id}
            readOnly={readOnly}
            formData={formData}
            existingImgFileInfo={existingImage(holder, mode, language)}
            multi={takes('images')}
            callbacks={action ? stored.imageUploadCallbacks : waiting}
          />
        )}
        {takes('sound') &&
          hasRoomFor.sound &&
          (featureFlag('tts') ? (
            <AddSound
              {...sound}
              about={`${about} sound ${mode === 'multiple' ? language : ''}`}
              uploadMode={mode}
              languages={languages}
              empty={empty}
            />
          ) : (
            <SoundUploads {...sound} />
          ))}
        {takes('video') && hasRoomFor.video && (
          <VideoEmbed
            about={`${about} video`}
            id={id}
            readOnly={readOnly}
            existingVideo={existing(holder, 'video', mode, language)}
            callbacks={stored.videoAddCallbacks}
          />
        )}
        {takes('ar') && hasRoomFor.ar && (
          <AddAR
            about={`${about} ar`}
            id={id}
            readOnly={readOnly}
            overlays={inEach('ar')}
            existingAR={existing(holder, 'ar', mode, language)}
            arButton={holder.arButton}
            callbacks={stored.arAddCallbacks}
          />
        )}
        {takes('vr') && hasRoomFor.vr && (
          <AddVR
            about={`${about} vr`}
            id={id}
            readOnly={readOnly}
            views={inEach('vr')}
            existingVR={existing(holder, 'vr', mode, language)}
            vrButton={holder.vrButton}
            callbacks={stored.vrAddCallbacks}
          />
        )}
      </Group>
      {hasSoundSettings && existingSound && (
        <>
          <Caption text="admin_sound_settings" />
          <Flag name={`${soundConfig}.loop`} label="admin_sound_loop" />
          <Flag name={`${soundConfig}.autoPlay`} label="admin_sound_autoplay" />
          <Flag name={`${soundConfig}.controls`} label="admin_sound_controls" />
          {!isOn('autoPlay') && !isOn('controls') && (
            <Alert color="yellow" icon={<Info aria-hidden />}>
              {i18n.__('admin_sound_unheard')}
            </Alert>
          )}
        </>
      )}
    </Stack>
  );
});
