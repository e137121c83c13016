import './scan-view.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { closeOnBack } from '#platform/client/layers.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Button, RoundButton } from './button.tsx';
import { MessageLine } from './message-line.tsx';
import { useTheme } from './theme.ts';

/** Milliseconds before the screen says how to aim: some browsers don't find a small code that is seen from the side. */
const millisecondsToAim = 6000;

interface ScanViewProps {
  /** The text of the button that leads back. */
  cancel: string;
  message?: string;
  /** This is a page of its own, not over another one: a browser's way back leaves it by itself. */
  isPage?: boolean;
  onCancel(): void;
  /** Gets the text of the first code. The camera is off by then. */
  onScanned(text: string): void;
  /** The camera doesn't show, or reads nothing. The view stays until it is cancelled. */
  onFailure(at: 'camera' | 'code'): void;
}

/** Reads one QR code. The camera's picture lies behind the page, so whoever shows this hides the rest meanwhile. */
export default observer(function ScanView({ cancel, message, isPage, ...handlers }: ScanViewProps) {
  const theme = useTheme();
  const [isLit, setLit] = useState(false);
  const [isSlow, setSlow] = useState(false);
  const present = useRef(handlers);
  present.current = handlers;

  useEffect(() => {
    const { scanner } = phone;
    let isOver = false;
    let aiming: ReturnType<typeof setTimeout> | undefined;
    const scan = async () => {
      let stage: 'camera' | 'code' = 'camera';
      try {
        await scanner.open();
        stage = 'code';
        aiming = setTimeout(() => setSlow(!isOver), millisecondsToAim);
        const text = isOver ? undefined : await scanner.scan();
        if (isOver) return scanner.close();
        if (text === undefined) return;
        await scanner.close();
        present.current.onScanned(text);
      } catch {
        if (!isOver) present.current.onFailure(stage);
      }
    };
    void scan();
    const goBack = () => present.current.onCancel();
    const stopListening = isPage ? phone.onBack(goBack) : closeOnBack(goBack);
    return () => {
      isOver = true;
      clearTimeout(aiming);
      stopListening();
      void scanner.close();
    };
  }, [isPage]);

  return (
    <div className="scanView">
      <div className="head">
        <Button kind="tertiary" onClick={handlers.onCancel}>
          {cancel}
        </Button>
        <MessageLine>{message}</MessageLine>
        {isSlow && (
          <p className="hint" role="status" style={themeProvider.spinner(theme)}>
            {i18n.__('scanner_straight')}
          </p>
        )}
      </div>
      <img src="/images/scan.png" alt="" />
      <RoundButton
        icon="bulb"
        label={i18n.__('scanner_light')}
        className={isLit ? 'active' : ''}
        aria-pressed={isLit}
        onClick={async () => {
          setLit(!isLit);
          setLit(await phone.scanner.switchLight());
        }}
      />
    </div>
  );
});
