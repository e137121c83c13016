import { Box, Button, Group, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { draftNames } from './drafts.ts';
import { isSure } from './is-sure.ts';
import type { OfficeForm } from './office-form.ts';

export type UnsavedForm = Pick<OfficeForm<object>, 'isUnsaved' | 'discard'>;

/** Tells that a form has unsaved changes, and throws them away. */
export const Unsaved = observer(({ form: { isUnsaved, discard } }: { form: UnsavedForm }) => {
  if (!isUnsaved) return null;
  const confirm = async () => {
    if (await isSure(i18n.__('admin_unsaved_warning'), i18n.__('admin_unsaved_discard'))) discard();
  };
  return (
    <Group gap={4} wrap="nowrap" role="status">
      <Dot />
      <Text fz="xs">{i18n.__('admin_unsaved')}</Text>
      <Button variant="subtle" size="compact-xs" px={6} onClick={() => void confirm()}>
        {i18n.__('admin_unsaved_discard')}
      </Button>
    </Group>
  );
});

const Dot = observer(() => (
  <Box component="span" w={8} h={8} bg="orange.7" bdrs="xl" flex="none" display="inline-block" />
));

/** Marks what leads to a form with unsaved changes. `leadsTo` gets the names of all such forms. */
export const UnsavedMark = observer(({ leadsTo }: { leadsTo(about: string): boolean }) => {
  if (!draftNames().some(leadsTo)) return null;
  return (
    <Box
      component="span"
      display="inline-block"
      mx={4}
      role="img"
      aria-label={i18n.__('admin_unsaved')}
      title={i18n.__('admin_unsaved')}
    >
      <Dot />
    </Box>
  );
});
