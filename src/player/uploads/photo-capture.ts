import { holdPage } from '#platform/client/held-page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { deviceStorage } from '#platform/client/storage.ts';
import { readFile } from '#ui/uploads/read-file.ts';
import { fileName, type Question } from '#ui/uploads/sending.ts';
import { tell } from './notices.ts';
import { questionAt } from './questions.ts';
import { uploader } from './uploader.ts';

// Phones may end the app while their camera is open. These names, in the page's storage, tell what the picture is for.
const uploadPending = 'uploadPending';
const photoEventId = 'photoEventId';
const photoQuestion = 'photoQuestion';

function forgetPending(): void {
  deviceStorage.removeItem(photoQuestion);
  deviceStorage.removeItem(photoEventId);
  deviceStorage.removeItem(uploadPending);
}

/** How phones name a refused permission. */
const isForbidden = (failure: string) => failure === '20';

export const PhotoCapture = {
  /** Sends a photo by the phone's own camera or gallery, and gives whether it arrived. */
  async takePhoto(from: 'camera' | 'gallery', question?: Question): Promise<boolean> {
    const { camera } = phone;
    if (!camera) {
      tell('player_assignments_photo_capture_browser_error');
      return false;
    }
    deviceStorage.setItem(uploadPending, 'true');
    if (question) {
      deviceStorage.setItem(photoEventId, question.eventId);
      deviceStorage.setItem(photoQuestion, JSON.stringify(question));
    } else {
      deviceStorage.removeItem(photoEventId);
      deviceStorage.removeItem(photoQuestion);
    }
    let address: string;
    try {
      address = await holdPage(camera.takePicture(from));
    } catch (failure) {
      return PhotoCapture.errorCallback(failure);
    }
    return PhotoCapture.successCallback(address, question);
  },

  /** Sends the picture that the camera has left at this address. */
  async successCallback(address: string, question?: Question): Promise<boolean> {
    // Phones forget to stay awake when their camera opens.
    phone.keepAwake();
    forgetPending();
    try {
      const file = await phone.camera?.openFile(address);
      if (!file?.size) throw new Error('There is no picture.');
      // Some phones still write the file when they give its address.
      const bytes = await readFile(file, { after: 1000 });
      if (phone.system === 'iOS') phone.camera?.cleanUp();
      return uploader.startPhotoUpload(new File([bytes], fileName('photo', '.jpg'), { type: file.type }), question);
    } catch (error) {
      console.warn(error);
      tell('player_assignments_photo_capture_error');
      return false;
    }
  },

  /** Tells why there is no picture. */
  errorCallback(failure: unknown): false {
    forgetPending();
    const text = String(failure);
    const isCancelled = text.includes('cancelled') || text.includes('no image selected');
    if (isForbidden(text)) tell('player_assignments_photo_capture_permission_error');
    else tell(isCancelled ? 'player_assignments_photo_capture_cancelled' : 'player_assignments_photo_capture_error');
    return false;
  },

  /** The camera's result from while the app was ended, with its assignment; nothing when no photo was being taken. */
  takePending() {
    const pending = phone.camera?.takePendingResult();
    if (!deviceStorage.getItem(uploadPending) || pending?.pluginServiceName !== 'Camera') return undefined;
    const triggerKey = deviceStorage.getItem(photoEventId);
    if (!triggerKey) return { ...pending, question: undefined };
    // The team may be asked something else there by now.
    const asked: Partial<Question> = JSON.parse(deviceStorage.getItem(photoQuestion) ?? '{}');
    return { ...pending, question: { ...questionAt(triggerKey), ...asked } };
  },
};
