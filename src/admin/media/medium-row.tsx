import { ActionIcon, Button, Group, Image, Indicator } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import Plus from 'lucide-react/icons/plus';
import RefreshCw from 'lucide-react/icons/refresh-cw';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import type { Medium } from '#admin/actions/media/media-rules.ts';
import { KeptDialog } from '#admin/ui/kept-dialog.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';

interface MediumRowProps {
  medium: Medium;
  sign: LucideIcon;
  isStored: boolean;
  /** The address of a picture to show in place of the sign. */
  picture?: string;
  /** How many there are, where there may be several. */
  count?: number;
  onOpen(): void;
  /** Absent where the medium can't be removed from here. */
  onDelete?(): void;
  /** The button that adds or changes it. */
  children?: ReactNode;
}

/** One medium of an action, with the buttons for it. */
export const MediumRow = observer((props: MediumRowProps) => {
  const { medium, sign, isStored, picture, count = 1, onOpen, onDelete, children } = props;
  const what = i18n.__(`admin_${medium}`);
  const show = i18n.__('admin_media_show', { what });
  return (
    <Group gap={4} wrap="nowrap">
      {isStored && !picture && <SignButton label={show} sign={sign} color="accent" variant="light" onClick={onOpen} />}
      {isStored && picture && (
        <Indicator label={count} disabled={count < 2} size={18} mr={count < 2 ? 0 : 'xs'}>
          <ActionIcon size={48} variant="default" onClick={onOpen}>
            <Image src={picture} alt={show} w="100%" h="100%" />
          </ActionIcon>
        </Indicator>
      )}
      {children}
      {isStored && onDelete && (
        <SignButton label={`${i18n.__('admin_delete_button')}: ${what}`} sign={Trash} color="red" onClick={onDelete} />
      )}
    </Group>
  );
});

/** The look of the button that adds a missing medium, or changes a stored one. */
export const addingButton = (isStored: boolean) => {
  const Sign = isStored ? RefreshCw : Plus;
  return { variant: 'default', size: 'xs', leftSection: <Sign size={16} aria-hidden /> } as const;
};

interface MediumOpenerProps extends Omit<MediumRowProps, 'onOpen' | 'children'> {
  readOnly: boolean;
  /** The text of the button, and the dialog's title. */
  caption: string;
  size?: string;
  children(isOpen: boolean): ReactNode;
}

/** A medium that is filled in in a dialog of its own. */
export const MediumOpener = observer((props: MediumOpenerProps) => {
  const { readOnly, caption, size, children, onDelete, ...row } = props;
  const [isOpen, setOpen] = useState(false);
  const open = () => setOpen(true);
  return (
    <>
      <MediumRow {...row} onOpen={open} onDelete={readOnly ? undefined : onDelete}>
        {!readOnly && (
          <Button {...addingButton(row.isStored)} onClick={open}>
            {caption}
          </Button>
        )}
      </MediumRow>
      <KeptDialog title={caption} isOpen={isOpen} close={() => setOpen(false)} size={size}>
        {children(isOpen)}
      </KeptDialog>
    </>
  );
});
