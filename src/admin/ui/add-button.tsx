import { Button } from '@mantine/core';
import Plus from 'lucide-react/icons/plus';
import { observer } from 'mobx-react-lite';

interface AddButtonProps {
  id?: string;
  isDisabled?: boolean;
  /** The page on which a new entry is made; otherwise a click does what `onClick` says. */
  href?: string;
  onClick?(): void;
  children: string;
}

/** Adds to what a section lists. Stands beside the section's title. */
export const AddButton = observer(({ id, isDisabled, href, onClick, children }: AddButtonProps) => {
  const look = { id, size: 'xs', leftSection: <Plus size={16} aria-hidden /> } as const;
  return href ? (
    <Button {...look} component="a" href={href}>
      {children}
    </Button>
  ) : (
    <Button {...look} disabled={isDisabled} onClick={onClick}>
      {children}
    </Button>
  );
});
