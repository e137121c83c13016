import './file-input.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef } from 'react';

export interface FileInputProps {
  className?: string;
  /** The sign or button that people see. */
  children?: ReactNode;
  label: string;
  /** The name of the browser's input. */
  name: string;
  /** Types of files. */
  accept: string;
  disabled?: boolean;
  onChoose(file: File): void;
}

/** The browser's field for a choice. A browser may forget one that has left its page, and the choice with it. */
const open: { field?: HTMLInputElement } = {};

/**
 * A sign or button with the browser's own choice of files laid over it, unseen: that one opens for a tap on itself
 * alone. Taking a photo lasts a while: the page may have changed by then, or be gone. The photo still goes to where it
 * was meant to go.
 */
export const FileInput = observer(({ className = '', children, label, onChoose, ...input }: FileInputProps) => {
  const meant = useRef<typeof onChoose>(undefined);
  // React hears nothing more of a field that has left the page.
  const follow = (field: HTMLInputElement | null) => {
    if (!field) return;
    field.oncancel = () => {
      meant.current = undefined;
    };
    field.onchange = () => {
      const [file] = field.files ?? [];
      const take = meant.current ?? onChoose;
      meant.current = undefined;
      // The field is emptied, or the browser wouldn't report the same file twice.
      field.value = '';
      if (file) take(file);
    };
  };
  return (
    <span className={`fileInput ${className}`}>
      {children}
      <input
        ref={follow}
        type="file"
        aria-label={label}
        {...input}
        onClick={({ currentTarget }) => {
          open.field = currentTarget;
          meant.current = onChoose;
        }}
      />
    </span>
  );
});
