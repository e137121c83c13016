import './file-button.css';
import { observer } from 'mobx-react-lite';
import { FileInput, type FileInputProps } from '#ui/file-input.tsx';
import { Button, type ButtonProps } from './button.tsx';

type FileButtonProps = Omit<FileInputProps, 'children' | 'className'> &
  Omit<ButtonProps, 'children' | 'onClick' | 'name'>;

/** A button that lets its player choose a file of the phone. */
export const FileButton = observer(({ label, name, accept, disabled, onChoose, ...button }: FileButtonProps) => (
  <FileInput className="fileButton" label={label} name={name} accept={accept} disabled={disabled} onChoose={onChoose}>
    <Button {...button} disabled={disabled} tabIndex={-1} aria-hidden="true">
      {label}
    </Button>
  </FileInput>
));
