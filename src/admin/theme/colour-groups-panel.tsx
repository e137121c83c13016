import { Accordion } from '@mantine/core';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';

interface ColourGroupsProps<Group extends { title: TextKey }> {
  groups: readonly Group[];
  onOpen?(group: Group): void;
  /** What stands in an open group. */
  children(group: Group): ReactNode;
}

/** Groups of colours below each other, of which one is open. */
export const ColourGroups = <Group extends { title: TextKey }>({
  groups,
  onOpen,
  children,
}: ColourGroupsProps<Group>) => (
  <Accordion
    variant="contained"
    keepMounted={false}
    styles={{ item: { background: '#fff' }, label: { paddingBlock: 12, fontWeight: 600 } }}
    onChange={opened => {
      const group = groups.find(({ title }) => title === opened);
      if (group) onOpen?.(group);
    }}
  >
    {groups.map(group => (
      <Accordion.Item key={group.title} value={group.title}>
        <Accordion.Control>{i18n.__(group.title)}</Accordion.Control>
        <Accordion.Panel>{children(group)}</Accordion.Panel>
      </Accordion.Item>
    ))}
  </Accordion>
);
