import { observer } from 'mobx-react-lite';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Marked } from '#core/i18n/keys.ts';
import type { RouteName } from '#core/routes.ts';
import { asTyped } from '#core/typed-text.ts';
import { pageRouter } from '#platform/client/page.ts';
import { noticeLater } from '#ui/notices.ts';
import { sensorTrouble } from '#ui/sensor-trouble.ts';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import { start } from '../map/operations.ts';
import { usePlay } from '../play/play.ts';
import ScanView from '../ui/scan-view.tsx';
import { findScannedTrigger } from './scanned-trigger.ts';

/** Reads one code and fires the trigger that it names. Every phone of a team may do that. */
export default observer(function QREventScan() {
  const { group, team, theme, olderTheme } = usePlay();

  const warn = (message: Marked) => {
    noticeLater(message, globals.ALERT_INTERVAL, 'error', { theme, type: 'error', message });
  };
  const leave = () => {
    const { gameTypeHideCamera } = group.game.genericProperties;
    // The older interface has the scanner in its menu.
    const next: RouteName = gameTypeHideCamera || olderTheme ? 'play.home_new' : 'play.camera_select_new';
    // The way back would start the camera again, which may still see the code.
    pageRouter().replace(next, { _id: group._id });
  };

  return (
    <>
      <UnseenHeading>{i18n.__('new_player_camera_selector_qr')}</UnseenHeading>
      <ScanView
        isPage
        cancel={i18n.__('player_qr_scanner_cancel')}
        onCancel={leave}
        onFailure={() => warn(asTyped(sensorTrouble('player_qr_scanner_error')))}
        onScanned={text => {
          leave();
          const trigger = findScannedTrigger(team.events, text);
          if (trigger) void start(team, trigger._id);
          else warn(i18n.__('player_menu_qr_code_non_existing'));
        }}
      />
    </>
  );
});
