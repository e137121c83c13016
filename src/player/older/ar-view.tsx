/*
 * Opens an AR page in the app's plugin and renders the button, the progress line or the notice
 * that goes with it. After mounting, the component checks the device and then asks for permission.
 * Support decides whether more than the notice is rendered, and permission is awaited before
 * content opens without a tap. Both ways of opening lead through `openWorld`, which hands the
 * content's values to the page twice: in its address and in a script.
 */
import '#ui/template-styles.ts';
import './ar-view.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ArOverlay } from '#model/content/media.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { Icon } from '#ui/icon.tsx';
import type { OlderTheme } from '../game-theme.ts';
import { ask } from '../ui/dialogs.tsx';

/** The page that shows a picture over another one, and the file with all pictures that the plugin can find. */
const worldPath = '/ar/2d-image-on-image/index.html';
const targets = () => `${publicSettings().S3_BASE_URL ?? ''}/content/ar/wtc/target.wtc`;

/** Opens the world of this content. Location-based content has no picture to be found. */
async function openWorld({ arItemId, arItemName, augmentationUrl }: ArOverlay, left: () => void): Promise<void> {
  const { arWorlds } = phone;
  // A missing part ends the call before the plugin opens anything. `left` isn't called then, so
  // the owner hears of no closing.
  if (!arWorlds || !arItemId || !arItemName || !augmentationUrl) {
    return console.warn('AR CANNOT BE OPENED - missing parameters in props or invalid state');
  }
  const wtcUrl = targets();
  // Two of the values are addresses themselves. Encoding keeps their own signs from splitting the
  // query: a "&" in a picture's address becomes "%26".
  const query = Object.entries({ wtcUrl, arItemName, augmentationUrl }).map(
    ([name, value]) => `${name}=${encodeURIComponent(value)}`,
  );
  const close = () => {
    left();
    arWorlds.close();
  };
  await arWorlds.open(`${location.origin}${worldPath}?${query.join('&')}`, close);
  // `JSON.stringify` makes a quoted script literal of each value, so quotes in a name can't end
  // the argument early: the "old" gate becomes "the \"old\" gate". The script has to wait for
  // `open`, because it calls into the page that is opened there.
  const values = [wtcUrl, arItemName, augmentationUrl].map(value => JSON.stringify(value));
  arWorlds.run(`World.createOverlays(${values.join(', ')})`);
}

async function offerSettings(refusal: unknown): Promise<void> {
  // A refusal may have any shape; without a description to read, the dialog gets an empty title.
  const isWanted = await ask({
    title: isRecord(refusal) ? String(refusal.userDescription ?? '') : '',
    text: fixed.openAppSettings,
    confirm: i18n.__('continue'),
    cancel: i18n.__('player_qr_scanner_cancel'),
  });
  if (isWanted) phone.arWorlds?.openSettings();
}

const Line = observer(({ children }: { children: ReactNode }) => (
  <>
    <Icon name="cube" /> {children}
  </>
));

interface ARViewProps {
  arObj: ArOverlay;
  theme: Pick<OlderTheme, 'background' | 'text'>;
  /** Opens without a tap, and again for other content. */
  openDirect?: boolean;
  onCloseCallback?(): void;
}

/** Shows a picture over another one by the plugin of the app. Other phones are told that they can't. */
export const ARView = observer(({ arObj, theme, openDirect = false, onCloseCallback }: ARViewProps) => {
  const [isDeviceSupported, setDeviceSupported] = useState(false);
  const [isAllowed, setAllowed] = useState(false);
  const [processing, setProcessing] = useState(false);

  useEffect(() => {
    const { arWorlds } = phone;
    // Support is noted before permission is asked, so a player who refuses still gets past the
    // notice. The refusal goes to `offerSettings` and leaves `isAllowed` false.
    const prepare = async () => {
      await arWorlds?.check();
      setDeviceSupported(true);
      await arWorlds?.allow().then(() => setAllowed(true), offerSettings);
    };
    if (arWorlds) prepare().catch(() => console.warn('Device not supported!'));
  }, []);

  const open = async () => {
    setProcessing(true);
    // Errors end here as a warning, so the progress line is taken away after a failure too.
    await openWorld(arObj, () => onCloseCallback?.()).catch(error => console.warn(error));
    setProcessing(false);
  };
  // `open` is a new function at each render. As a dependency it would run the effect below each
  // time; as an effect event it stays out of the list and still sees the latest content and
  // callback.
  const openNow = useEffectEvent(open);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other content opens anew.
  useEffect(() => {
    if (openDirect && isAllowed) void openNow();
  }, [openDirect, isAllowed, arObj]);

  if (!isDeviceSupported) {
    return (
      <p className="olderAr" role="alert">
        <Line>{i18n.__('player_assignments_ar_not_supported')}</Line>
      </p>
    );
  }
  return (
    <>
      {!openDirect && (
        <button type="button" className={`olderAr ${inColours(theme, 'background', 'text')}`} onClick={open}>
          <Line>{i18n.__('player_assignments_ar_enter')}</Line>
        </button>
      )}
      {processing && (
        <p className={`olderAr ${inColours(theme, 'background', 'text')}`} role="status">
          <Line>
            <span>
              {i18n.__('player_assignments_ar_loading')}
              <i>.</i>
              <i>.</i>
              <i>.</i>
            </span>
          </Line>
        </p>
      )}
    </>
  );
});
