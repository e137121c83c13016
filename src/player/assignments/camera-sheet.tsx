import './camera-sheet.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { RouteName } from '#core/routes.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { pageRouter } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { goTo } from '#ui/navigation.ts';
import { hasCodesToScan } from '../play/open-things.ts';
import { usePlay } from '../play/play.ts';
import { Button } from '../ui/button.tsx';
import { FileButton } from '../ui/file-button.tsx';
import { PhotoCapture } from '../uploads/photo-capture.ts';
import { uploader } from '../uploads/uploader.ts';

/** The choice of what to do with the camera. Photos from here go to the game leader. */
export default observer(function CameraSelector() {
  const { group, team, theme } = usePlay();
  const look = themeProvider.mapButton(theme);
  const takePhoto = (from: 'camera' | 'gallery') => {
    void PhotoCapture.takePhoto(from);
    goTo('play.home_new', { _id: group._id });
  };
  // The scanner leads back here by itself: a browser's way back shouldn't find this choice twice.
  const scan = () => pageRouter().replace('play.qr_scanner_new' satisfies RouteName, { _id: group._id });
  return (
    <div className="cameraSheet">
      <h1 style={themeProvider.heading(theme)}>{i18n.__('player_qr_scanner_choice')}</h1>
      {hasCodesToScan(team) && (
        <Button icon="scan" style={look} onClick={scan}>
          {i18n.__('new_player_camera_selector_qr')}
        </Button>
      )}
      {phone.isApp ? (
        <>
          <Button icon="camera" style={look} onClick={() => takePhoto('camera')}>
            {i18n.__('new_player_camera_selector_camera')}
          </Button>
          <Button icon="picture" style={look} onClick={() => takePhoto('gallery')}>
            {i18n.__('new_player_camera_selector_gallery')}
          </Button>
        </>
      ) : (
        <FileButton
          icon="camera"
          style={look}
          label={i18n.__('new_player_camera_selector_gallery')}
          name="picture"
          accept="image/*"
          onChoose={file => uploader.startPhotoUpload(file)}
        />
      )}
    </div>
  );
});
