import { Modal } from '@mantine/core';
import { type ReactNode, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';

interface FormDialogProps {
  title: string;
  isOpen: boolean;
  close(): void;
  /** Tells apart what the form may edit: each time it gets a form of its own. */
  about: string;
  /** Gives the form, which calls `finish` after a save. */
  children(finish: () => void): ReactNode;
}

/** A dialog with a form. What was typed stays when somebody closes it to look at the page; after a save it's over. */
export function FormDialog({ title, isOpen, close, about, children }: FormDialogProps) {
  const [isUnsaved, setUnsaved] = useState(false);
  const finish = () => {
    setUnsaved(false);
    close();
  };
  return (
    <Modal
      key={about}
      opened={isOpen}
      onClose={close}
      onEnterTransitionEnd={() => setUnsaved(true)}
      keepMounted={isUnsaved}
      title={title}
      size="lg"
      closeButtonProps={{ 'aria-label': i18n.__('close') }}
    >
      {children(finish)}
    </Modal>
  );
}
