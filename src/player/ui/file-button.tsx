import './file-button.css';
import { observer } from 'mobx-react-lite';
import { FileInput, type FileInputProps } from '#ui/file-input.tsx';
import { Button, type ButtonProps } from './button.tsx';

type FileButtonProps = FileInputProps & Omit<ButtonProps, 'children' | 'onClick' | 'name'>;

/** A button that lets its player choose a file of the phone. */
export const FileButton = observer(({ label, name, accept, disabled, onChoose, ...button }: FileButtonProps) => (
  <span className="fileButton">
    <Button {...button} disabled={disabled} tabIndex={-1} aria-hidden="true">
      {label}
    </Button>
    <FileInput label={label} name={name} accept={accept} disabled={disabled} onChoose={onChoose} />
  </span>
));
