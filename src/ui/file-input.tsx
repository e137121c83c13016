import { observer } from 'mobx-react-lite';

export interface FileInputProps {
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
