import type { Texts } from '#core/languages.ts';
import type { ArOverlay, FileInfo, Sound, Video, VrPicture } from '#model/content/media.ts';
import type { UploadMode } from './media-rules.ts';

/** The game to which an uploaded file belongs. */
export interface FormData {
  gameTypeId?: string;
  gameId?: string;
  groupId?: string;
}

interface MediaFormProps {
  /** The record's id; absent while it is new. */
  id?: string;
  readOnly: boolean;
}

/** Forms in which something is typed. */
interface TypedMediaProps extends MediaFormProps {
  /** The name under which typed texts stay until they are saved. */
  about: string;
}

/** Forms that upload or build one medium and hand it to whoever stores it. They show what is stored. */
export interface ImageUploadsProps extends MediaFormProps {
  existingImgFileInfo: readonly FileInfo[];
  /** The pictures are a gallery: a new one joins the others. */
  multi?: boolean;
  formData: FormData;
  callbacks: {
    /** The language is the one that was edited when the file was chosen. */
    uploadCallback(url: string, language: string, several?: boolean): void;
    /** The address tells the picture from another one that stands there by then. */
    deleteCallback(id: string, position?: number, url?: string): void;
  };
}

export interface SoundUploadsProps extends MediaFormProps {
  existingSound: Sound | undefined;
  formData: FormData;
  callbacks: {
    uploadCallback(sound: string | { tts: string }, language: string, isSpeech?: boolean): void;
    deleteCallback(id: string): void;
  };
}

/** Also takes a text to speak. */
export interface AddSoundProps extends SoundUploadsProps, TypedMediaProps {
  uploadMode: UploadMode;
  languages: readonly string[];
  /** Languages that lack media. */
  empty: readonly string[];
}

export interface VideoEmbedProps extends TypedMediaProps {
  existingVideo: Video | undefined;
  callbacks: { embedCallback(video: Video, language: string): void; deleteCallback(id: string): void };
}

/** What is stored for each language. What is one for all languages stands under an empty text, and alone. */
export type InEach<Stored> = Readonly<Record<string, Stored | undefined>>;

interface SceneCallbacks<Scene> {
  /** Stores a scene with the captions of its button in all languages. */
  changeCallback(scene: Scene, language: string, button: Texts): void;
  deleteCallback(id: string): void;
}

export interface AddARProps extends TypedMediaProps {
  overlays: InEach<ArOverlay>;
  existingAR: ArOverlay | undefined;
  arButton: Texts | undefined;
  callbacks: SceneCallbacks<ArOverlay>;
}

export interface AddVRProps extends TypedMediaProps {
  views: InEach<VrPicture>;
  existingVR: VrPicture | undefined;
  vrButton: Texts | undefined;
  callbacks: SceneCallbacks<VrPicture>;
}
