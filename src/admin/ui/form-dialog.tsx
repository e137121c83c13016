import { Modal } from '@mantine/core';
import { type ReactNode, useRef, useState } from 'react';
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
  const [wasOpen, setWasOpen] = useState(isOpen);
  const [saves, setSaves] = useState(0);
  const isSaved = useRef(false);
  if (isOpen && !wasOpen) setWasOpen(true);

  const finish = () => {
    isSaved.current = true;
    close();
  };
  const startAfresh = () => {
    if (isSaved.current) setSaves(saves + 1);
    isSaved.current = false;
  };
  return (
    <Modal
      key={`${about} ${saves}`}
      opened={isOpen}
      onClose={close}
      onExitTransitionEnd={startAfresh}
      keepMounted
      title={title}
      size="lg"
      closeButtonProps={{ 'aria-label': i18n.__('close') }}
    >
      {wasOpen && children(finish)}
    </Modal>
  );
}
