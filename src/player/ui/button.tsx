import '#core/styles/primary-button.css';
import './button.css';
import { observer } from 'mobx-react-lite';
import type { ButtonHTMLAttributes } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Icon, type IconName } from '#ui/icon.tsx';
import { useTheme } from './theme.ts';

type NativeButton = ButtonHTMLAttributes<HTMLButtonElement>;

export interface ButtonProps extends NativeButton {
  /** The button's weight among those of its page. */
  kind?: 'primary' | 'secondary' | 'tertiary' | 'link';
  icon?: IconName;
}

const looks = {
  primary: themeProvider.primaryButton,
  secondary: themeProvider.secondaryButton,
  tertiary: themeProvider.tertiaryButton,
  link: themeProvider.linkButton,
};

/** A wide button with a text. */
export const Button = observer(
  ({ kind = 'primary', icon, className = '', style, children, ...button }: ButtonProps) => {
    const look = looks[kind](useTheme());
    return (
      <button type="button" {...button} className={`primaryButton ${className}`} style={{ ...look, ...style }}>
        {icon && <Icon name={icon} />}
        {typeof children === 'string' ? <span>{children}</span> : children}
      </button>
    );
  },
);

interface RoundButtonProps extends NativeButton {
  icon: IconName;
  /** The button's name, for people who can't see the sign. */
  label: string;
  /** The number of messages or assignments behind it. */
  count?: number;
}

/** A round button with a sign, as they lie over the map. */
export const RoundButton = observer(
  ({ icon, label, count = 0, className = '', style, ...button }: RoundButtonProps) => {
    const look = themeProvider.mapButton(useTheme());
    return (
      <button
        type="button"
        {...button}
        className={`roundButton ${className}`}
        style={{ ...look, ...style }}
        aria-label={count ? `${label} (${count})` : label}
      >
        <Icon name={icon} size={26} />
        {count > 0 && <span className="count">{count}</span>}
      </button>
    );
  },
);
