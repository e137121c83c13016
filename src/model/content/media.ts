import type { PerLanguage, Texts } from './texts.ts';

/** A stored file by its address. Uploads also tell their place in the storage. */
export interface FileInfo {
  url?: string;
  subDirectory?: string;
  /** The storage key. */
  path?: string;
  baseUrl?: string;
}

/** An uploaded sound has an address alone; generated speech gets its address once the audio exists. */
export interface Sound {
  url?: string;
  /** The text to speak. */
  tts?: string;
  /** The language of the voice. */
  lang?: string;
  /** Why the speech could not be made; it may be asked for again. */
  failed?: string;
}

export interface Video {
  videoType: 'embed';
  videoProvider: 'youtube' | 'vimeo';
  videoId: string;
}

export interface ArOverlay {
  /** Whether the overlay lies on a tracked picture, or at a place in the world. */
  augmentationType: 'image' | 'geo';
  augmentationUrl: string;
  /** The tracker, for a tracked picture. */
  arItemId?: string;
  arItemName?: string;
}

export interface VrPicture {
  vrType: 'equirectangular';
  vrUrl: string;
}

/** One value for all languages, or one for each. In the second case the keys are language codes. */
export type MediaValue<T> = T | PerLanguage<T>;

/** The value that a removed AR or 360-degree picture leaves. */
type Emptied = null | '';

/** The single value that each field of media takes. */
export interface MediaTypes {
  image: FileInfo;
  images: FileInfo[];
  sound: Sound;
  video: Video;
  ar: ArOverlay;
  vr: VrPicture;
}

export type MediaField = keyof MediaTypes;

/** What a player sees or hears with an action, a page of it or a message. */
export interface Media {
  image?: MediaValue<FileInfo>;
  images?: MediaValue<FileInfo[]>;
  sound?: MediaValue<Sound>;
  video?: MediaValue<Video>;
  ar?: MediaValue<ArOverlay | null> | Emptied;
  arButton?: Texts;
  vr?: MediaValue<VrPicture | null> | Emptied;
  vrButton?: Texts;
}

export interface SoundConfig {
  loop: boolean;
  autoPlay: boolean;
  controls: boolean;
}

/** How a sound plays where its author has chosen nothing. */
export const usualSound: SoundConfig = { loop: false, autoPlay: false, controls: true };

/** An uploaded route, drawn as a line on the map. */
export interface GPXRoute {
  title: string;
  url: string;
}
