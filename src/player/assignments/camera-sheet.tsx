import './camera-sheet.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { goTo } from '#core/navigation.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { hasCodesToScan } from '../play/open-things.ts';
import { usePlay } from '../play/play.ts';
import { Button } from '../ui/button.tsx';

/** What the camera can be used for now. */
export default observer(function CameraSelector() {
  const { group, team, theme } = usePlay();
  return (
    <div className="cameraSheet">
      <h1 style={themeProvider.heading(theme)}>{i18n.__('player_qr_scanner_choice')}</h1>
      {hasCodesToScan(team) && (
        <Button
          icon="scan"
          style={themeProvider.mapButton(theme)}
          onClick={() => goTo('play.qr_scanner_new', { _id: group._id })}
        >
          {i18n.__('new_player_camera_selector_qr')}
        </Button>
      )}
    </div>
  );
});
