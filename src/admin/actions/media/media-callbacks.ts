import { useRef } from 'react';
import { isSure } from '#admin/ui/is-sure.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Sound } from '#model/content/media.ts';
import { asNewerMessage } from '#model/content/newer-message.ts';
import { clientState } from '#platform/client/page.ts';
import { ask, tellFailure } from '#ui/kit/dialogs.tsx';
import { showNotice } from '#ui/notices.ts';
import { featureFlag } from '#ui/rights.ts';
import { selectedLangs } from '../../gametype/editor-state.ts';
import { type ActionEditor, useActionEditor } from '../action-editor.ts';
import { getActions } from '../editing-level.ts';
import * as changes from './media-changes.ts';
import type { AddARProps, AddSoundProps, AddVRProps, ImageUploadsProps, VideoEmbedProps } from './media-forms.ts';
import { holderOf, inEachLanguage, isForAllLanguages, type Medium, type UploadMode } from './media-rules.ts';

/** Whether the first medium turns the message into a newer kind: an older one takes no more media. */
const isOutdated = ({ form, rollOutMode }: ActionEditor) =>
  form.getValues().actionType === 'sendmessage' && !rollOutMode && featureFlag('pagedMessage');

/** The page of a message that is meant: its place and its number. */
type PagePlace = [place?: number, number?: number];
type Change = (forLang: string | undefined, ...page: PagePlace) => Promise<unknown>;

const say = (medium: Medium, what: 'saved' | 'deleted') =>
  showNotice({ kind: 'success', message: i18n.__(`admin_${medium}_${what}`), options: {} });

/**
 * Stores the media of the edited action, or of its page with a number, as soon as their forms have them.
 */
export function useMediaCallbacks(mode: UploadMode, language: string, pageNumber: number | undefined) {
  const editor = useActionEditor();
  const saving = useRef<Promise<unknown>>(Promise.resolve());
  const copying = useRef<Promise<unknown>>(undefined);

  /** The place of the page by now, which may be gone: others may have changed the list while a file was on its way. */
  const pageNow = (): PagePlace | 'gone' => {
    const { actionType, pages = [] } = editor.form.getValues();
    // A message that is confirmed gets its first page with its first medium.
    if (pageNumber === undefined) return actionType === 'sendassignmentmessage' ? [0, pages[0]?.page] : [];
    const place = pages.findIndex(({ page }) => page === pageNumber);
    return place < 0 ? 'gone' : [place, pageNumber];
  };

  /** Saves what waits, and tells whether something still does. A refused save ends it all. */
  const bringUpToDate = async (): Promise<'saved' | 'unsaved' | 'refused'> => {
    const older = editor.form.getValues();
    if (!isOutdated(editor)) return editor.stateChanged() ? 'unsaved' : 'saved';
    editor.form.setValues(asNewerMessage(older));
    if (await editor.save()) return 'saved';
    editor.form.setValues({ pages: undefined, ...older });
    return 'refused';
  };

  const saveFirst = async (text: string, confirm: string): Promise<'saved' | 'just saved' | 'refused'> => {
    const state = await bringUpToDate();
    if (state !== 'unsaved') return state;
    const title = i18n.__('admin_save_confirmation');
    const isWanted = await ask({ kind: 'warning', title, text, confirm, cancel: i18n.__('admin_cancel_button') });
    return isWanted && (await editor.save()) ? 'just saved' : 'refused';
  };

  /**
   * Saves written texts before media change, which would leave them behind. Several pictures may come at once: each
   * finds what the one before it has saved.
   */
  const saved = (text: string, confirm: string) => {
    const state = saving.current.then(() => saveFirst(text, confirm));
    saving.current = state;
    return state;
  };

  const changeAndTell = async (medium: Medium, inLanguage: string, change: Change, what: 'saved' | 'deleted') => {
    const page = pageNow();
    if (page === 'gone') return;
    const stored = getActions(editor.action?.gameTypeEventId, home).find(({ _id }) => _id === id);
    const holder = holderOf(stored?.genericProperties ?? {}, page[1]);
    const isForAll = isForAllLanguages(holder, medium);
    // What is stored for all languages shows in each: only as a whole it can be removed.
    const isOfLanguage = mode === 'multiple' && !(what === 'deleted' && isForAll);
    const changeIt = async () => {
      // A new one in this language leaves the others theirs. Several pictures at once need one copy.
      if (isOfLanguage && isForAll) {
        copying.current ??= changes
          .copyToEach(home, id, holder, clientState.get(selectedLangs), ...page)
          .finally(() => {
            copying.current = undefined;
          });
      }
      await copying.current;
      await change(isOfLanguage ? inLanguage : undefined, ...page);
    };
    await changeIt().then(() => say(medium, what), tellFailure);
  };

  const store = async (medium: Medium, inLanguage: string, change: Change) => {
    const text = i18n.__('admin_upload_confirmation', { what: i18n.__(`admin_${medium}`) });
    if ((await saved(text, i18n.__('admin_save_button'))) === 'refused') return;
    await changeAndTell(medium, inLanguage, change, 'saved');
  };

  const remove = async (medium: Medium, change: Change) => {
    const what = i18n.__(`admin_${medium}`);
    const text = i18n.__('admin_delete_and_save_confirmation', { what });
    const state = await saved(text, i18n.__('admin_delete_and_save_button'));
    if (state === 'refused') return;
    if (state === 'saved' && !(await isSure(i18n.__('admin_delete_confirmation', { what })))) return;
    await changeAndTell(medium, language, change, 'deleted');
  };

  const { home, action: { _id: id } = { _id: '' } } = editor;
  const imageUploadCallbacks: ImageUploadsProps['callbacks'] = {
    uploadCallback: (url, chosenIn, several) =>
      void store('image', chosenIn, (forLang, ...page) =>
        (several ? changes.addImage : changes.changeImage)(home, id, { url }, forLang, ...page),
      ),
    deleteCallback: (_id, position, url) =>
      void remove('image', (forLang, page, number) =>
        changes.removeImage(home, id, forLang, page, position, number, url),
      ),
  };
  const soundUploadCallbacks: AddSoundProps['callbacks'] = {
    uploadCallback: (content, chosenIn) => {
      const sound: Sound = typeof content === 'string' ? { url: content } : { ...content, lang: chosenIn };
      void store('sound', chosenIn, (forLang, ...page) => changes.addSound(home, id, sound, forLang, ...page));
    },
    deleteCallback: () => void remove('sound', (forLang, ...page) => changes.removeSound(home, id, forLang, ...page)),
  };
  const videoAddCallbacks: VideoEmbedProps['callbacks'] = {
    embedCallback: (video, chosenIn) =>
      void store('video', chosenIn, (forLang, ...page) => changes.addVideo(home, id, video, forLang, ...page)),
    deleteCallback: () => void remove('video', (forLang, ...page) => changes.removeVideo(home, id, forLang, ...page)),
  };
  const arAddCallbacks: AddARProps['callbacks'] = {
    changeCallback: (ar, chosenIn, button) =>
      void store('ar', chosenIn, (forLang, ...page) => changes.addAR(home, id, ar, forLang, button, ...page)),
    deleteCallback: () => void remove('ar', (forLang, ...page) => changes.removeAR(home, id, forLang, ...page)),
  };
  const vrAddCallbacks: AddVRProps['callbacks'] = {
    changeCallback: (vr, chosenIn, button) =>
      void store('vr', chosenIn, (forLang, ...page) => changes.addVR(home, id, vr, forLang, button, ...page)),
    deleteCallback: () => void remove('vr', (forLang, ...page) => changes.removeVR(home, id, forLang, ...page)),
  };
  return { imageUploadCallbacks, soundUploadCallbacks, videoAddCallbacks, arAddCallbacks, vrAddCallbacks };
}

/** The picture of a new action waits in the form for the first save. */
export function useInitImageCallbacks(mode: UploadMode, language: string): ImageUploadsProps['callbacks'] {
  const { form } = useActionEditor();
  const change = (image: object | undefined) => form.setFieldValue('image', image);
  return {
    uploadCallback: (url, chosenIn) =>
      change(
        mode === 'multiple'
          ? { ...inEachLanguage(form.getValues().image, clientState.get(selectedLangs)), [chosenIn]: { url } }
          : { url },
      ),
    deleteCallback: () => {
      // What is there for all languages shows in each: it goes as a whole.
      const { [language]: _, ...rest } = inEachLanguage(form.getValues().image, []);
      change(mode === 'multiple' && Object.keys(rest).length ? rest : undefined);
    },
  };
}
