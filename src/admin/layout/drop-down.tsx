import { Popover, ScrollArea, UnstyledButton } from '@mantine/core';
import ChevronDown from 'lucide-react/icons/chevron-down';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';

interface DropDownProps {
  label: ReactNode;
  /** The button's name when the label is a sign. */
  name?: string;
  children: ReactNode;
}

/** A list that opens below its button and closes when one of its links is followed. */
export const DropDown = observer(({ label, name, children }: DropDownProps) => {
  const [isOpen, setOpen] = useState(false);
  return (
    <Popover opened={isOpen} onChange={setOpen} position="bottom-start" trapFocus returnFocus>
      <Popover.Target>
        <UnstyledButton className="office-bar-item" aria-label={name} onClick={() => setOpen(!isOpen)}>
          {label}
          <ChevronDown size={14} aria-hidden />
        </UnstyledButton>
      </Popover.Target>
      <Popover.Dropdown
        p={0}
        onClick={({ target }) => target instanceof Element && target.closest('a') && setOpen(false)}
      >
        <ScrollArea.Autosize mah="calc(100vh - 80px)" className="office-menu">
          {children}
        </ScrollArea.Autosize>
      </Popover.Dropdown>
    </Popover>
  );
});
