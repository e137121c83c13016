import { mediaObjTranslate } from '#core/languages.ts';
import { actionTypeToCaption } from '#model/content/action-captions.ts';
import type { FileInfo, Media, MediaValue, SoundConfig, Video } from '#model/content/media.ts';
import type { MessageContent } from '#model/play/messages.ts';
import type { UserAction } from '#model/play/progress.ts';
import type { Scenes } from '#ui/scenes/shown-scenes.tsx';

const isPaged = ({ actionType }: Pick<UserAction, 'actionType'>) => actionType === 'sendassignmentmessage';
const isMessage = ({ actionType }: Pick<UserAction, 'actionType'>) =>
  actionType === 'sendmessage' || actionType === 'sendassignmentmessage';

const hasContent = (value: object | '' | null | undefined) => !!value && Object.keys(value).length > 0;

/** The media beside a text, in one language. */
interface ShownMedia {
  /** Shown in place of all pictures, also where this language has none of it. */
  video?: Video;
  /** Addresses, in their order. */
  images: string[];
  soundUrl?: string;
  scenes: Scenes;
}

type MessageMedia = Pick<MessageContent, keyof Media>;

export function shownMedia(media: MessageMedia, language: string): ShownMedia {
  const ar = mediaObjTranslate(media.ar || undefined, language);
  const vr = mediaObjTranslate(media.vr || undefined, language);
  const arButton = media.arButton?.[language];
  const vrButton = media.vrButton?.[language];
  return {
    video: hasContent(media.video) ? mediaObjTranslate(media.video, language) : undefined,
    images: hasContent(media.video) ? [] : imagesOf(media, language),
    soundUrl: mediaObjTranslate(media.sound, language)?.url,
    scenes: {
      ...(ar?.augmentationType && ar.augmentationUrl && { ar, arButton }),
      ...(vr?.vrUrl && { vr, vrButton }),
    },
  };
}

function imagesOf({ image, images }: Pick<Media, 'image' | 'images'>, language: string): string[] {
  const chosen: readonly MediaValue<FileInfo>[] = hasContent(images)
    ? (mediaObjTranslate(images, language) ?? [])
    : image
      ? [image]
      : [];
  return chosen.flatMap(one => mediaObjTranslate(one, language)?.url ?? []);
}

export interface AssignmentContent extends ShownMedia {
  title: string;
  text?: string;
  linkText?: string;
  linkUrl?: string;
  /** There is a picture or video above the text, in this language or in another one. */
  hasPicture: boolean;
  soundConfig?: SoundConfig;
}

/** The content of an assignment in one language. Of a message with pages it is that of one page. */
export function contentOf(action: UserAction, pageIndex: number, language: string): AssignmentContent {
  const page = isPaged(action) ? action.pages?.[pageIndex] : undefined;
  const texts = isPaged(action) ? page : action;
  const question = isPaged(action) ? undefined : action.question?.[language];
  const media: Media & { soundConfig?: SoundConfig } = page ?? action;
  return {
    ...shownMedia(
      { ...media, ar: texts?.ar, arButton: texts?.arButton, vr: texts?.vr, vrButton: texts?.vrButton },
      language,
    ),
    title: texts?.title?.[language] || actionTypeToCaption(action.actionType) || '',
    text: (!isMessage(action) && question) || texts?.message?.[language],
    linkText: texts?.linkText?.[language],
    linkUrl: texts?.linkUrl?.[language],
    hasPicture: [media.image, media.images, media.video].some(hasContent),
    soundConfig: media.soundConfig,
  };
}

/** The line by which the list tells an assignment from the others. */
export function summaryOf(action: UserAction, language: string): { title: string; text: string } {
  const first = isPaged(action) ? action.pages?.[0] : undefined;
  const question = isMessage(action) ? undefined : action.question?.[language];
  return {
    title: first?.title?.[language] || action.title?.[language] || actionTypeToCaption(action.actionType) || '',
    text: question || first?.message?.[language] || action.message?.[language] || '',
  };
}
