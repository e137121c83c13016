/*
 * Draws an accordion whose single open title is kept in its own state, and leaves the content of a
 * panel to the caller. Opening a group first stores its title and then tells onOpen.
 */
import { Accordion } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { useStillLine } from '#admin/ui/still-line.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';

/**
 * The title doubles as the key and value of an item, so it has to be unique among the groups.
 */
interface ColourGroupsProps<Group extends { title: TextKey }> {
  groups: readonly Group[];
  onOpen?(group: Group): void;
  /** What stands in an open group. */
  children(group: Group): ReactNode;
}

/** Groups of colours below each other, of which one is open. */
export const ColourGroups = observer(
  <Group extends { title: TextKey }>({ groups, onOpen, children }: ColourGroupsProps<Group>) => {
    const [opened, setOpened] = useState<string | null>(null);
    const stillLine = useStillLine(opened);
    const open = (title: string | null) => {
      setOpened(title);
      // Closing passes null, which matches no group, so onOpen hears of openings alone.
      const group = groups.find(one => one.title === title);
      if (group) onOpen?.(group);
    };
    // Closed panels are unmounted, so state held inside their content is lost.
    return (
      <Accordion
        variant="contained"
        keepMounted={false}
        transitionDuration={0}
        styles={{ item: { background: '#fff' }, label: { paddingBlock: 12, fontWeight: 600 } }}
        value={opened}
        onChange={open}
        {...stillLine}
      >
        {groups.map(group => (
          <Accordion.Item key={group.title} value={group.title}>
            <Accordion.Control>{i18n.__(group.title)}</Accordion.Control>
            <Accordion.Panel>{children(group)}</Accordion.Panel>
          </Accordion.Item>
        ))}
      </Accordion>
    );
  },
);
