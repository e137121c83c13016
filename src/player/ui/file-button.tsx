import './file-button.css';
import { observer } from 'mobx-react-lite';
import { Button, type ButtonProps } from './button.tsx';

interface FileInputProps {
  label: string;
  /** The name of the browser's input. */
  name: string;
  /** Types of files. */
  accept: string;
  disabled?: boolean;
  onChoose(file: File): void;
}

/** The browser's own choice of files, for a screen that lays it over a sign of its own. */
export const FileInput = observer(({ label, onChoose, ...input }: FileInputProps) => (
  <input
    type="file"
    aria-label={label}
    {...input}
    onChange={({ currentTarget }) => {
      const [file] = currentTarget.files ?? [];
      // Without this the browser wouldn't report the same file twice.
      currentTarget.value = '';
      if (file) onChoose(file);
    }}
  />
));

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
