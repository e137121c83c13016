import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import type { Style } from '#core/styles/theme-provider.ts';
import { Icon, type IconName } from '#ui/icon.tsx';

interface TurningButtonProps {
  icon: IconName;
  /** Degrees by which the sign is turned; the arrow points to the upper right by itself. */
  turn?: number;
  className?: string;
  style: Style;
  /** The button's name, where no text tells it. */
  label?: string;
  isPressed?: boolean;
  onClick(): void;
  children?: ReactNode;
}

/** A round button over the map whose sign shows a direction. With a text it grows longer. */
export const TurningButton = observer(
  ({ icon, turn = 0, label, isPressed, children, ...button }: TurningButtonProps) => (
    <button type="button" {...button} aria-label={label} aria-pressed={isPressed}>
      <span className="sign" style={{ rotate: `${turn}deg` }}>
        <Icon name={icon} size={26} />
      </span>
      {children}
    </button>
  ),
);
