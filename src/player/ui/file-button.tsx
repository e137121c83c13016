import './file-button.css';
import { observer } from 'mobx-react-lite';
import { Button, type ButtonProps } from './button.tsx';

interface FileButtonProps extends Omit<ButtonProps, 'children' | 'onClick'> {
  label: string;
  /** The name of the browser's input. */
  name: string;
  /** Types of files. */
  accept: string;
  onChoose(file: File): void;
}

/** A button that lets its player choose a file of the phone. */
export const FileButton = observer(({ label, name, accept, disabled, onChoose, ...button }: FileButtonProps) => (
  <span className="fileButton">
    <Button {...button} disabled={disabled} tabIndex={-1} aria-hidden="true">
      {label}
    </Button>
    <input
      type="file"
      aria-label={label}
      name={name}
      accept={accept}
      disabled={disabled}
      onChange={({ currentTarget }) => {
        const [file] = currentTarget.files ?? [];
        // Without this the browser wouldn't report the same file twice.
        currentTarget.value = '';
        if (file) onChoose(file);
      }}
    />
  </span>
));
