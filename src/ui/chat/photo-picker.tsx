import { observer } from 'mobx-react-lite';
import { applyText } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ThemeFields } from '#core/theme.ts';
import { FileInput } from '../file-input.tsx';
import { Icon } from '../icon.tsx';
import type { UploadNotice } from '../uploads/screen-uploader.ts';

/** Sends a chosen picture; without it nothing happens, as in a preview. */
export interface PhotoCallbacks {
  startUploadCallback?(file: File, triggerKey: null, teamId: string | undefined): unknown;
  errorCallback?(notice: UploadNotice): void;
}

interface PhotoPickerProps extends PhotoCallbacks {
  theme: ThemeFields;
  /** A team's id, or "game" for every team of the group. */
  teamId: string | undefined;
}

/** Lets a game leader choose a picture for a team. */
export const PhotoPicker = observer(({ theme, teamId, startUploadCallback, errorCallback }: PhotoPickerProps) => (
  <FileInput
    className={`photoPicker ${applyText(theme.textChatInput)}`}
    label={i18n.__('new_player_camera_selector_gallery')}
    name="image"
    accept="image/*"
    onChoose={file => {
      if (file.size) startUploadCallback?.(file, null, teamId);
      else errorCallback?.({ display: true, message: i18n.__('player_assignments_photo_capture_error') });
    }}
  >
    <Icon name="camera" size={26} />
  </FileInput>
));
