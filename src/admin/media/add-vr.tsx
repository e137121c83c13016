/*
 * Lets an author add, change or delete a 360° picture. The scene form collects picture, language
 * and button, and asks refusal whether the picture is too large; save uploads a new picture and
 * passes its address to changeCallback.
 */
import Rotate3d from 'lucide-react/icons/rotate-3d';
import { observer } from 'mobx-react-lite';
import type { AddVRProps } from '#admin/actions/media/media-forms.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Texts } from '#core/languages.ts';
import { uploadVRImage } from '#model/content/author-uploads.ts';
import { MediumOpener } from './medium-row.tsx';
import { pictureSize } from './picture-size.ts';
import { SceneForm } from './scene-form.tsx';
import { useSending } from './sending.ts';

/** Pixels of the longest side that phones can show. */
const maxPixels = 10_000;

async function refusal(picture: File): Promise<string | undefined> {
  const { width, height } = await pictureSize(picture);
  // The limit holds for the longer side and includes itself: 10000 × 5000 passes, 10001 × 100 is
  // refused.
  if (Math.max(width, height) <= maxPixels) return undefined;
  return i18n.__('admin_imageupload_error_message', { maxW: maxPixels, maxH: maxPixels });
}

/** The picture in which players look around. */
export const AddVR = observer(({ id = '', about, readOnly, views, existingVR, vrButton, callbacks }: AddVRProps) => {
  const { send, progress } = useSending(uploadVRImage);

  const save = async (picture: File | undefined, language: string, button: Texts) => {
    const handOver = (vrUrl: string) =>
      callbacks.changeCallback({ vrType: 'equirectangular', vrUrl }, language, button);
    // Without a new picture the stored address is handed over again, so that a changed button can
    // be saved alone. With neither, nothing happens.
    if (!picture) return existingVR && handOver(existingVR.vrUrl);
    // The callback runs only after the upload has given an address; if sending fails, the stored
    // view stays as it was.
    handOver(await send(picture, undefined));
  };

  return (
    <MediumOpener
      medium="vr"
      sign={Rotate3d}
      isStored={!!existingVR?.vrUrl}
      picture={existingVR?.vrUrl}
      readOnly={readOnly}
      caption={i18n.__(existingVR?.vrUrl ? 'admin_change_vr_caption' : 'admin_add_vr_caption')}
      onDelete={() => callbacks.deleteCallback(id)}
    >
      {() => (
        <SceneForm
          kind="vr"
          about={about}
          readOnly={readOnly}
          pictureLabel={i18n.__('admin_vr_overlay_image_label')}
          pictures={Object.fromEntries(Object.entries(views).map(([code, view]) => [code, view?.vrUrl]))}
          storedButton={vrButton}
          progress={progress}
          refusal={refusal}
          save={save}
        />
      )}
    </MediumOpener>
  );
});
