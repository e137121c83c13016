import { isSure } from '#admin/ui/is-sure.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Sound } from '#model/content/media.ts';
import { ask, tellFailure } from '#ui/kit/dialogs.tsx';
import { showNotice } from '#ui/notices.ts';
import { featureFlag } from '#ui/rights.ts';
import { type ActionEditor, useActionEditor } from '../action-editor.ts';
import { asNewerMessage } from '../converted-message.ts';
import * as changes from './media-changes.ts';
import type { AddARProps, AddSoundProps, AddVRProps, ImageUploadsProps, VideoEmbedProps } from './media-forms.ts';
import type { Medium, UploadMode } from './media-rules.ts';

/** An older message takes no more media: with the first one it becomes a newer kind. */
const isOutdated = ({ action, rollOutMode }: ActionEditor) =>
  action?.actionType === 'sendmessage' && !rollOutMode && featureFlag('pagedMessage');

const say = (medium: Medium, what: 'saved' | 'deleted') =>
  showNotice({ kind: 'success', message: i18n.__(`admin_${medium}_${what}`), options: {} });

/** Stores the media of the edited action, or of one of its pages, as soon as their forms have them. */
export function useMediaCallbacks(mode: UploadMode, language: string, onPage: number | undefined) {
  const editor = useActionEditor();

  /**
   * Gives the page that is meant, and whether something waits to be saved. A message that is confirmed gets its first
   * page here; a refused save ends it all.
   */
  const bringUpToDate = async (): Promise<{ page: number | undefined; isUnsaved: boolean } | undefined> => {
    if (!isOutdated(editor)) return { page: onPage, isUnsaved: editor.stateChanged() };
    const older = editor.form.getValues();
    const newer = asNewerMessage(older);
    editor.form.setValues(newer);
    const isPaged = newer.actionType === 'sendassignmentmessage';
    if (await editor.save()) return { page: isPaged ? 0 : undefined, isUnsaved: false };
    editor.form.setValues({ pages: undefined, ...older });
    return undefined;
  };

  /** What was written is saved first: the medium's own change would leave it behind. */
  const store = async (
    medium: Medium,
    inLanguage: string,
    change: (forLang: string | undefined, page: number | undefined) => Promise<unknown>,
  ) => {
    const place = await bringUpToDate();
    if (!place) return;
    if (place.isUnsaved) {
      const isWanted = await ask({
        kind: 'warning',
        title: i18n.__('admin_save_confirmation'),
        text: i18n.__('admin_upload_confirmation', { what: i18n.__(`admin_${medium}`) }),
        confirm: i18n.__('admin_save_button'),
        cancel: i18n.__('admin_cancel_button'),
      });
      if (!isWanted || !(await editor.save())) return;
    }
    await change(mode === 'multiple' ? inLanguage : undefined, place.page).then(
      () => say(medium, 'saved'),
      tellFailure,
    );
  };

  const remove = async (
    medium: Medium,
    change: (forLang: string | undefined, page: number | undefined) => Promise<unknown>,
  ) => {
    const place = await bringUpToDate();
    if (!place) return;
    const what = i18n.__(`admin_${medium}`);
    if (place.isUnsaved) {
      const isWanted = await ask({
        kind: 'warning',
        title: i18n.__('admin_save_confirmation'),
        text: i18n.__('admin_delete_and_save_confirmation', { what }),
        confirm: i18n.__('admin_delete_and_save_button'),
        cancel: i18n.__('admin_cancel_button'),
      });
      if (!isWanted || !(await editor.save())) return;
    } else if (!(await isSure(i18n.__('admin_delete_confirmation', { what })))) return;
    await change(mode === 'multiple' ? language : undefined, place.page).then(
      () => say(medium, 'deleted'),
      tellFailure,
    );
  };

  const id = editor.action?._id ?? '';
  const imageUploadCallbacks: ImageUploadsProps['callbacks'] = {
    uploadCallback: (url, chosenIn, several) =>
      void store('image', chosenIn, (forLang, page) =>
        (several ? changes.addImage : changes.changeImage)(id, { url }, forLang, page),
      ),
    deleteCallback: (_id, position) =>
      void remove('image', (forLang, page) => changes.removeImage(id, forLang, page, position)),
  };
  const soundUploadCallbacks: AddSoundProps['callbacks'] = {
    uploadCallback: (content, chosenIn) => {
      const sound: Sound = typeof content === 'string' ? { url: content } : { ...content, lang: chosenIn };
      void store('sound', chosenIn, (forLang, page) => changes.addSound(id, sound, forLang, page));
    },
    deleteCallback: () => void remove('sound', (forLang, page) => changes.removeSound(id, forLang, page)),
  };
  const videoAddCallbacks: VideoEmbedProps['callbacks'] = {
    embedCallback: (video, chosenIn) =>
      void store('video', chosenIn, (forLang, page) => changes.addVideo(id, video, forLang, page)),
    deleteCallback: () => void remove('video', (forLang, page) => changes.removeVideo(id, forLang, page)),
  };
  const arAddCallbacks: AddARProps['callbacks'] = {
    changeCallback: (ar, chosenIn, button) =>
      void store('ar', chosenIn, (forLang, page) => changes.addAR(id, ar, forLang, button, page)),
    deleteCallback: () => void remove('ar', (forLang, page) => changes.removeAR(id, forLang, page)),
  };
  const vrAddCallbacks: AddVRProps['callbacks'] = {
    changeCallback: (vr, chosenIn, button) =>
      void store('vr', chosenIn, (forLang, page) => changes.addVR(id, vr, forLang, button, page)),
    deleteCallback: () => void remove('vr', (forLang, page) => changes.removeVR(id, forLang, page)),
  };
  return { imageUploadCallbacks, soundUploadCallbacks, videoAddCallbacks, arAddCallbacks, vrAddCallbacks };
}

/** The picture of a new action waits in the form for the first save. */
export function useInitImageCallbacks(mode: UploadMode, language: string): ImageUploadsProps['callbacks'] {
  const { form } = useActionEditor();
  const change = (image: object | undefined) => form.setFieldValue('image', image);
  const others = () => {
    const { url: _, ...byLanguage } = (form.getValues().image ?? {}) as Record<string, unknown>;
    return byLanguage;
  };
  return {
    uploadCallback: (url, chosenIn) => change(mode === 'multiple' ? { ...others(), [chosenIn]: { url } } : { url }),
    deleteCallback: () => {
      const { [language]: _, ...rest } = others();
      change(mode === 'multiple' && Object.keys(rest).length ? rest : undefined);
    },
  };
}
