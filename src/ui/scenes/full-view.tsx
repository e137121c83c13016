import './full-view.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, type Ref, useEffect, useRef, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { closeOnBack } from '#platform/client/layers.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Icon } from '../icon.tsx';

export const isSideways = (width: number, height: number): boolean => Math.round((width / height) * 1000) > 1000;

const isHeldSideways = () => phone.isApp && isSideways(window.innerWidth, window.innerHeight);

/** Whether the phone lies on its side. In the app, scenes want it upright; players in a browser may sit at a desk. */
function useSideways(): boolean {
  const [rotateDevice, setRotateDevice] = useState(isHeldSideways);
  useEffect(() => {
    const turned = () => setRotateDevice(isHeldSideways());
    window.addEventListener('resize', turned);
    return () => window.removeEventListener('resize', turned);
  }, []);
  return rotateDevice;
}

interface FullViewProps {
  ref?: Ref<HTMLDivElement>;
  className?: string;
  /** The name of the scene, for people who can't see it. */
  label: string;
  /** Stands above the scene. */
  message?: ReactNode;
  /** The scene itself: it stays when the phone lies on its side. */
  scene: ReactNode;
  /** Further buttons beside the one that closes the view. */
  buttons?: ReactNode;
  onClose(): void;
  /** Help for the scene, which shows while the phone is upright. */
  children?: ReactNode;
}

/** A scene on the whole screen, with its way back. */
export const FullView = observer(
  ({ ref, className = '', label, message, scene, buttons, onClose, children }: FullViewProps) => {
    const rotateDevice = useSideways();
    const present = useRef(onClose);
    present.current = onClose;
    useEffect(() => {
      const keyPressed = ({ key }: KeyboardEvent) => key === 'Escape' && present.current();
      window.addEventListener('keydown', keyPressed);
      const stopListening = closeOnBack(() => present.current());
      return () => {
        window.removeEventListener('keydown', keyPressed);
        stopListening();
      };
    }, []);
    return (
      <div ref={ref} className={`fullView ${className}`} role="dialog" aria-modal="true" aria-label={label}>
        {scene}
        <div className="message">{message}</div>
        {rotateDevice ? (
          <div className="sceneHint">
            <svg
              viewBox="0 0 64 64"
              width="72"
              height="72"
              fill="none"
              stroke="currentColor"
              strokeWidth="3.5"
              aria-hidden
            >
              <path d="M24 14h16a3 3 0 0 1 3 3v30a3 3 0 0 1-3 3H24a3 3 0 0 1-3-3V17a3 3 0 0 1 3-3Zm6 31h4" />
              <path
                strokeLinecap="round"
                strokeLinejoin="round"
                d="M10 40a24 24 0 0 1 4-20m-6 2 6-2 2 6M54 24a24 24 0 0 1-4 20m6-2-6 2-2-6"
              />
            </svg>
            {i18n.__('player_assignments_ar_rotate_device')}
          </div>
        ) : (
          <>
            {children}
            <div className="buttonRow">
              <button type="button" className="sceneButton" onClick={onClose}>
                <Icon name="close" size={32} label={i18n.__('close')} />
              </button>
              {buttons}
            </div>
          </>
        )}
      </div>
    );
  },
);
