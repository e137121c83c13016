import { observable, runInAction, when } from 'mobx';
import type { TextKey } from '#core/i18n/keys.ts';
import { fileInfoAt } from '#model/play/file-info.ts';
import { type UploadKind, uploadKinds } from '#model/play/upload-kinds.ts';
import { holdPage } from '#platform/client/held-page.ts';
import { pageClient } from '#platform/client/page.ts';
import { Upload } from '#platform/client/upload.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import { connectionError } from '../connection-error.tsx';
import { handOver, type Tell, type TellOfTeam } from './hand-over.ts';
import { forgetSending, keepSending, keptSendings } from './kept-sendings.ts';
import { readFile } from './read-file.ts';
import { fileName, isRecent, newSending, type Question, type Sending } from './sending.ts';
import { shrinkPhoto } from './shrink-photo.ts';
import { withoutPlace } from './without-place.ts';

/** The state of a photo or video on its way. One that is neither processed nor uploaded waits for another try. */
export interface ProcessingUpload {
  id: string;
  type: UploadKind;
  /** A recorded video is being read. */
  processing: boolean;
  uploading: boolean;
  /** The progress, from 0 to 1. */
  progress: number;
}

interface OnItsWay extends ProcessingUpload {
  triggerKey?: string;
  stop(): void;
  /** Tries again; given while the file waits for another try. */
  tryAgain?(): void;
}

const errors = {
  photo: 'player_assignments_photo_capture_error',
  video: 'player_assignments_video_capture_error',
} as const satisfies Record<UploadKind, TextKey>;

/** Files that can't be sent, however often they are tried, by the code of the refusal. */
const unfit: Partial<Record<Failure['code'], TextKey>> = {
  410: 'gameleader_group_over',
  413: 'player_assignments_too_large_error',
  415: 'player_assignments_photo_type_error',
};

const lockOf = ({ id }: Sending) => `sending ${id}`;

/**
 * Sends the photos and videos of a phone: as answers to assignments, or to the game leader. Each `start…` gives whether
 * it arrived; players have been told otherwise.
 */
export class Uploader {
  readonly #onTheirWay = observable.map<string, OnItsWay>([], { deep: false });
  readonly #tell: Tell;
  readonly #triesAgain: boolean;
  readonly #tellOfTeam: TellOfTeam | undefined;

  /** `triesAgain`: a file that didn't arrive waits for another try, also over a reload. That needs a button for it. */
  constructor(tell: Tell, { triesAgain = true, tellOfTeam }: { triesAgain?: boolean; tellOfTeam?: TellOfTeam } = {}) {
    this.#tell = tell;
    this.#triesAgain = triesAgain;
    this.#tellOfTeam = tellOfTeam;
  }

  get #latest(): OnItsWay | undefined {
    return [...this.#onTheirWay.values()].at(-1);
  }

  /** The upload that was started last; nothing while idle. Observed, like `isAnswering`. */
  get processingUpload(): ProcessingUpload | undefined {
    return this.#latest;
  }

  /** An answer for this trigger is on its way. */
  isAnswering(triggerKey: string | undefined): boolean {
    return [...this.#onTheirWay.values()].some(one => one.triggerKey === triggerKey && !one.tryAgain);
  }

  async startPhotoUpload(file: File | undefined, question?: Question, teamId?: string): Promise<boolean> {
    if (file?.size) return this.#start(newSending('photo', file, question, teamId));
    this.#tell('player_assignments_upload_aborted_error');
    return false;
  }

  async startVideoUpload(file: File, question?: Question): Promise<boolean> {
    if (file.size) return this.#start(newSending('video', file, question));
    this.#tell(errors.video);
    return false;
  }

  /** A recorded video lies on the phone, at this path: it is read into memory, and named, before it is sent. */
  async startVideoProcessing(file: File, path: string, question?: Question): Promise<boolean> {
    const since = serverNow();
    const reading = new AbortController();
    const id = randomId();
    const shown: OnItsWay = {
      id,
      type: 'video',
      processing: true,
      uploading: false,
      progress: 0,
      triggerKey: question?.eventId,
      stop: () => reading.abort(),
    };
    const show = (progress: number) => this.#show(id, { ...shown, progress });
    show(0);
    let video: File;
    try {
      // The screen first shows the progress: reading takes all of a phone's strength.
      const bytes = await readFile(file, { after: 100, onProgress: show, signal: reading.signal });
      if (!bytes.byteLength) throw new Error('The video is empty.');
      video = new File([bytes], fileName('video', /\.[^./]*$/.exec(path)?.[0] ?? ''), { type: file.type });
    } catch (error) {
      console.warn(error);
      this.#tell(errors.video);
      return false;
    } finally {
      this.#forget(id);
    }
    return this.#start({ ...newSending('video', video, question), id, since });
  }

  /** Stops the upload of this id, if it is still on its way; without one the upload that shows. */
  cancelUpload(id = this.#latest?.id): void {
    if (id) this.#onTheirWay.get(id)?.stop();
  }

  tryAgain(): void {
    this.#latest?.tryAgain?.();
  }

  /**
   * Goes on with files whose sending a reload, or the end of the app, has interrupted. Those that another tab sends are
   * taken over when that is closed, `whileShown`: a tab behind others sleeps, and would hold them back.
   */
  async resume(whileShown?: AbortSignal): Promise<void> {
    // Without a login it isn't known which of the kept files belong to this phone's player.
    if (!pageClient().userId) return;
    for (const sending of await keptSendings()) {
      const isOwn = sending.userId === pageClient().userId;
      // The file's account may be signed in in the next tab.
      if (!isOwn && !isRecent(sending)) void forgetSending(sending.id);
      else if (isOwn && !this.#onTheirWay.has(sending.id)) void this.#takeOver(sending, whileShown);
    }
  }

  #start(sending: Sending): Promise<boolean> {
    // Another answer takes the place of the one that didn't arrive.
    for (const { triggerKey, tryAgain, stop } of [...this.#onTheirWay.values()]) {
      if (tryAgain && triggerKey && triggerKey === sending.question?.eventId) stop();
    }
    const keeping = this.#triesAgain ? keepSending(sending) : undefined;
    const sent = this.#send(sending);
    const isOver = async () => {
      await sent;
      // Nobody but the account that has signed out could send it.
      await when(() => !this.#onTheirWay.has(sending.id) || pageClient().userId !== sending.userId);
    };
    const over = isOver();
    // Some browsers never answer whether they have kept it.
    void holdPage(Promise.race([over, keeping?.then(isKept => (isKept ? undefined : over)) ?? over]));
    return sent;
  }

  /** Sends a file in one tab alone, where the browser can tell: others find the same one when they start. */
  #send(sending: Sending): Promise<boolean> {
    const send = () => this.#sendHere(sending);
    if (!('locks' in navigator)) return send();
    const first = navigator.locks.request(lockOf(sending), { ifAvailable: true }, lock => !!lock && send());
    // Browsers that let pages keep nothing refuse locks, too.
    return first.catch(send);
  }

  async #takeOver(sending: Sending, whileShown?: AbortSignal): Promise<void> {
    if (!whileShown || !('locks' in navigator)) return void this.#send(sending);
    const sendRest = async () => {
      // The other tab may have sent it, or a part of what belongs to it.
      const rest = (await keptSendings()).find(({ id }) => id === sending.id);
      if (rest && !this.#onTheirWay.has(rest.id)) await this.#sendHere(rest);
    };
    await navigator.locks.request(lockOf(sending), { signal: whileShown }, sendRest).catch(error => {
      // Browsers that let pages keep nothing refuse locks, too.
      if (!whileShown.aborted) return sendRest();
      console.debug(error);
    });
  }

  async #sendHere(started: Sending): Promise<boolean> {
    let sending = started;
    const { id, type, groupId, teamIds, question } = sending;
    const stopping = new AbortController();
    const upload = new Upload(uploadKinds[type], { groupId, teamId: teamIds[0] });
    const shown: OnItsWay = {
      id,
      type,
      processing: false,
      uploading: true,
      progress: 0,
      triggerKey: question?.eventId,
      stop() {
        stopping.abort();
        upload.abort();
      },
    };
    const show = (progress: number) => this.#show(id, { ...shown, progress });
    const store = async (file: File) => {
      const isPhoto = type === 'photo';
      const ready = isPhoto ? await shrinkPhoto(file) : await withoutPlace(file);
      stopping.signal.throwIfAborted();
      const afterBreaks = isPhoto ? (breaks: number) => shrinkPhoto(file, breaks) : undefined;
      return fileInfoAt(await upload.send(ready, show, afterBreaks), uploadKinds[type].subDirectory);
    };
    // A call that waits for its connection can't be taken back.
    const connected = () => when(() => !connectionError(), { signal: stopping.signal });
    const end = () => {
      this.#forget(id);
      void forgetSending(id);
    };

    show(0);
    try {
      if ('file' in sending) {
        const { file, ...meant } = sending;
        sending = { ...meant, stored: await store(file) };
        if (this.#triesAgain) void keepSending(sending);
      }
      await handOver(sending, connected, this.#tell, this.#tellOfTeam);
      end();
      if (type === 'photo' && !question) this.#tell('player_menu_photo_upload_success', 'info');
      return true;
    } catch (error) {
      console.warn(error);
      if (stopping.signal.aborted) {
        end();
        this.#tell('player_assignments_upload_aborted_error');
      } else if (pageClient().userId !== sending.userId) {
        // The file waits until the account that sent it signs in again.
        this.#forget(id);
      } else {
        const failure = error as Partial<Failure>;
        const reason = unfit[failure.code ?? ''];
        this.#tell(reason ?? errors[type]);
        // Any other failure may pass: a storage that is busy, a limit for one day.
        if (reason || !this.#triesAgain) end();
        else this.#show(id, { ...shown, uploading: false, stop: end, tryAgain: () => void this.#send(sending) });
      }
      return false;
    }
  }

  #show(id: string, shown: OnItsWay): void {
    runInAction(() => this.#onTheirWay.set(id, shown));
  }

  #forget(id: string): void {
    runInAction(() => this.#onTheirWay.delete(id));
  }
}
