import { observable, runInAction, when } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { randomId } from '#platform/shared/ids.ts';
import { playerTheme } from '#ui/current-theme.ts';
import { currentPage } from '#ui/navigation.ts';
import { lookOf } from '../game-theme.ts';
import { Button } from './button.tsx';
import { Modal } from './modal.tsx';
import { ThemeContext } from './theme.ts';

interface Question {
  title: string;
  text: ReactNode;
  confirm: string;
  /** The text of the button that says no. Without it there is one way on, or none. */
  cancel?: string;
}

interface Dialog extends Question {
  id: string;
  kind: 'warning' | 'info';
  answer(isConfirmed: boolean): void;
}

const open = observable.array<Dialog>([], { deep: false });

const show = (kind: Dialog['kind'], question: Question) =>
  new Promise<boolean>(resolve => {
    const { path } = currentPage();
    const dialog: Dialog = {
      ...question,
      id: randomId(),
      kind,
      answer(isConfirmed) {
        stopFollowing();
        runInAction(() => open.remove(dialog));
        resolve(isConfirmed);
      },
    };
    // A question goes when another page opens by itself: nobody knows any more what was asked.
    const stopFollowing = when(
      () => currentPage().path !== path,
      () => dialog.answer(false),
    );
    runInAction(() => open.push(dialog));
  });

/** Asks before something important happens. Only the confirming button means yes. */
export const ask = (question: Question): Promise<boolean> => show('warning', question);

/** Shows a longer text in a dialog. */
export const inform = (title: string, text: ReactNode): Promise<unknown> =>
  show('info', { title, text, confirm: i18n.__('close') });

/** The open questions of the player interface; its frame draws them. */
export const Dialogs = observer(() => {
  const theme = playerTheme();
  return (
    <ThemeContext value={theme && lookOf(theme)}>
      {open.map(({ id, kind, title, text, confirm, cancel, answer }) => (
        <Modal key={id} title={title} className={`${kind}Container`} onDismiss={() => answer(false)}>
          <div className={`${kind}Content`}>{typeof text === 'string' ? <p>{text}</p> : text}</div>
          <div className="buttons">
            {cancel && (
              <Button kind="tertiary" onClick={() => answer(false)}>
                {cancel}
              </Button>
            )}
            <Button onClick={() => answer(true)}>{confirm}</Button>
          </div>
        </Modal>
      ))}
    </ThemeContext>
  );
});
