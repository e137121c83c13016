import './modal.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { closeOnBack } from '#platform/client/layers.ts';
import { useTheme } from './theme.ts';
import { useSettled } from './use-settled.ts';

interface ModalProps {
  title: string;
  className?: string;
  /** The player leaves the dialog without an answer: by a tap beside it, the escape key or the phone's back button. */
  onDismiss(): void;
  children: ReactNode;
}

/** A dialog that wants an answer before anything else. Its first button has the focus. */
export const Modal = observer(({ title, className = '', onDismiss, children }: ModalProps) => {
  const id = useId();
  const theme = useTheme();
  const isSettled = useSettled(id);
  const dialog = useRef<HTMLDialogElement>(null);
  const dismiss = useRef(onDismiss);
  dismiss.current = onDismiss;
  useEffect(() => {
    dialog.current?.showModal();
    // Browsers prefer a text that scrolls.
    dialog.current?.querySelector<HTMLElement>('.buttons > button')?.focus();
    return closeOnBack(() => dismiss.current());
  }, []);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the escape key does the same.
    <dialog
      ref={dialog}
      className={`playerModal ${className}`}
      aria-labelledby={id}
      style={{ ...themeProvider.assignmentItem(theme), pointerEvents: isSettled ? undefined : 'none' }}
      onCancel={event => {
        event.preventDefault();
        onDismiss();
      }}
      onClick={event => event.target === dialog.current && onDismiss()}
    >
      <div>
        <h2 id={id} style={themeProvider.assignmentHeader(theme)}>
          {title}
        </h2>
        {children}
      </div>
    </dialog>
  );
});
