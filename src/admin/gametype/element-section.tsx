import { Button, Modal } from '@mantine/core';
import Plus from 'lucide-react/icons/plus';
import { observer } from 'mobx-react-lite';
import { type ComponentType, useState } from 'react';
import { Section } from '#admin/ui/section.tsx';
import type { GameType } from '#model/content/game-types.ts';
import type { DialogProps, PartProps } from './parts.ts';

interface ElementSectionProps {
  title: string;
  gameType: GameType | undefined;
  List?: ComponentType<PartProps>;
  NewForm?: ComponentType<DialogProps>;
  newLabel: string;
  /** Why nothing can be added now. */
  obstacle: string | undefined;
}

/** A list of what a game type consists of, with a dialog for a new entry. */
export const ElementSection = observer((props: ElementSectionProps) => {
  const { title, gameType, List, NewForm, newLabel, obstacle } = props;
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <Section
      title={title}
      note={obstacle}
      actions={
        <Button
          size="xs"
          leftSection={<Plus size={16} aria-hidden />}
          disabled={!!obstacle}
          onClick={() => setOpen(true)}
        >
          {newLabel}
        </Button>
      }
    >
      {gameType && List && <List gameType={gameType} />}
      {gameType && NewForm && (
        // Only its own buttons end it: a slip beside it would take what was typed.
        <Modal
          opened={isOpen}
          onClose={close}
          title={newLabel}
          size="lg"
          closeOnClickOutside={false}
          closeOnEscape={false}
        >
          <NewForm gameType={gameType} close={close} />
        </Modal>
      )}
    </Section>
  );
});
