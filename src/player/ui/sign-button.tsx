import './sign-button.css';
import { observer } from 'mobx-react-lite';
import type { ButtonHTMLAttributes } from 'react';
import { Icon, type IconName } from '#ui/icon.tsx';

interface SignButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  icon: IconName;
  /** The button's name, for people who can't see the sign. */
  label: string;
  size?: number;
}

/** A sign to press, without a ground of its own: the ways back and out. */
export const SignButton = observer(({ icon, label, size = 26, className = '', ...button }: SignButtonProps) => (
  <button type="button" {...button} className={`signButton ${className}`}>
    <Icon name={icon} size={size} label={label} />
  </button>
));
