import { Group } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { AddButton } from '#admin/ui/add-button.tsx';
import { FormDialog } from '#admin/ui/kept-dialog.tsx';
import { Section } from '#admin/ui/section.tsx';
import { UnsavedMark } from '#admin/ui/unsaved.tsx';

interface ElementSectionProps {
  title: string;
  newLabel: string;
  /** Why nothing can be added now. */
  obstacle: string | undefined;
  /** Gives the form for a new entry, which calls `finish` after a save. */
  form(finish: () => void): ReactNode;
  /** The record to which a new entry belongs: each has a form of its own. */
  about?: string;
  /** The name of that form. */
  draft: string;
  /** The entries. */
  children: ReactNode;
}

/** A list of what a game type consists of, with a dialog for a new entry. */
export const ElementSection = observer((props: ElementSectionProps) => {
  const { title, newLabel, obstacle, form, about, draft, children } = props;
  const [isOpen, setOpen] = useState(false);
  return (
    <Section
      title={title}
      note={obstacle}
      actions={
        <Group gap={0} wrap="nowrap">
          <UnsavedMark leadsTo={about => about === draft} />
          <AddButton isDisabled={!!obstacle} onClick={() => setOpen(true)}>
            {newLabel}
          </AddButton>
        </Group>
      }
    >
      {children}
      <FormDialog title={newLabel} isOpen={isOpen} close={() => setOpen(false)} about={about}>
        {form}
      </FormDialog>
    </Section>
  );
});
