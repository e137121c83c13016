import { ActionIcon, type ActionIconProps, Tooltip } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import { observer } from 'mobx-react-lite';

interface SignButtonProps extends ActionIconProps {
  /** The button's name, for people who can't see the sign. */
  label: string;
  sign: LucideIcon;
  onClick(): void;
}

/** A button that shows only a sign. */
export const SignButton = observer(({ label, sign: Sign, ...button }: SignButtonProps) => (
  <Tooltip label={label}>
    <ActionIcon aria-label={label} {...button}>
      <Sign size={18} aria-hidden />
    </ActionIcon>
  </Tooltip>
));
