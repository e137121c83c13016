import { Group, Paper, Stack, Text, Title } from '@mantine/core';
import { type ReactNode, useId } from 'react';

interface SectionProps {
  title: ReactNode;
  note?: ReactNode;
  actions?: ReactNode;
  children: ReactNode;
}

/** A card with what belongs together: some fields of a form, or a list. */
export function Section({ title, note, actions, children }: SectionProps) {
  const id = useId();
  return (
    <Paper component="section" p="lg" aria-labelledby={id}>
      <Group justify="space-between" align="start" mb="md">
        <div>
          <Title order={2} id={id}>
            {title}
          </Title>
          {note && (
            <Text c="dimmed" fz="sm">
              {note}
            </Text>
          )}
        </div>
        {actions}
      </Group>
      <Stack>{children}</Stack>
    </Paper>
  );
}
