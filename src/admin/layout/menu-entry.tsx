import { Group } from '@mantine/core';
import Lock from 'lucide-react/icons/lock';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

interface MenuEntryProps {
  href: string;
  /** The address of a picture; empty for one that has none, where others have one. */
  picture?: string;
  name: string;
  /** The record belongs to another customer: it can be looked at and copied. */
  isLocked?: boolean;
  /** Buttons for the record. */
  children?: ReactNode;
}

/** Pixels of an entry's height, for lists that draw those near the screen. */
export const entryHeight = 40;

/** A game type or theme in the menu. */
export const MenuEntry = observer(({ href, picture, name, isLocked, children }: MenuEntryProps) => (
  <li className="office-entry">
    <a href={href}>
      {picture ? <img src={picture} alt="" /> : picture === '' && <i />}
      <span>{name}</span>
      {isLocked && <Lock size={14} aria-hidden />}
    </a>
    <Group gap={0} wrap="nowrap">
      {children}
    </Group>
  </li>
));
