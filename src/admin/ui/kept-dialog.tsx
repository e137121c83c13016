import { Modal } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef, useState } from 'react';
import { PageParts } from '#ui/if-drawable.tsx';
import { useUppermostDialog } from '#ui/kit/uppermost-dialog.ts';

interface KeptDialogProps {
  title: ReactNode;
  isOpen: boolean;
  close(): void;
  size?: string;
  onClosed?(): void;
  children: ReactNode;
}

/** A dialog that somebody may close to look at the page: typed values are there when it opens again. */
export const KeptDialog = observer(({ title, isOpen, close, size, onClosed, children }: KeptDialogProps) => {
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen && !wasOpen) setWasOpen(true);
  useUppermostDialog(isOpen, close);
  return (
    wasOpen && (
      <Modal keepMounted opened={isOpen} onClose={close} onExitTransitionEnd={onClosed} title={title} size={size}>
        <PageParts>{children}</PageParts>
      </Modal>
    )
  );
});

interface FormDialogProps extends Omit<KeptDialogProps, 'onClosed' | 'children'> {
  /** Names the record that the form edits: each has a form of its own. */
  about?: string;
  /** Gives the form, which calls `finish` after a save. */
  children(finish: () => void): ReactNode;
}

/** A dialog with a form, which begins anew after a save. */
export const FormDialog = observer(({ about, children, ...dialog }: FormDialogProps) => {
  const [saves, setSaves] = useState(0);
  const isSaved = useRef(false);
  const finish = () => {
    isSaved.current = true;
    dialog.close();
  };
  const startAfresh = () => {
    if (isSaved.current) setSaves(saves + 1);
    isSaved.current = false;
  };
  return (
    <KeptDialog key={`${about} ${saves}`} size="lg" {...dialog} onClosed={startAfresh}>
      {children(finish)}
    </KeptDialog>
  );
});
