import { Group, Paper, Stack, Title } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useId } from 'react';
import { PageParts } from '#ui/if-drawable.tsx';
import { Quiet } from './quiet.tsx';

interface SectionProps {
  title: ReactNode;
  /** The level of the heading: 1 on a page without a head of its own. */
  level?: 1 | 2;
  note?: ReactNode;
  actions?: ReactNode;
  children: ReactNode;
}

/** A card for fields of a form that belong together, or for a list. */
export const Section = observer(({ title, level = 2, note, actions, children }: SectionProps) => {
  const id = useId();
  return (
    <Paper component="section" p="lg" aria-labelledby={id}>
      <Group justify="space-between" align="start" mb="md">
        <div>
          <Title order={level} size="h2" id={id}>
            {title}
          </Title>
          {note && <Quiet>{note}</Quiet>}
        </div>
        {actions}
      </Group>
      <Stack>
        <PageParts>{children}</PageParts>
      </Stack>
    </Paper>
  );
});
