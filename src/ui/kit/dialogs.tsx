import { Button, Group, Loader, Modal, Text, ThemeIcon } from '@mantine/core';
import CircleAlert from 'lucide-react/icons/circle-alert';
import CircleCheck from 'lucide-react/icons/circle-check';
import Info from 'lucide-react/icons/info';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { randomId } from '#platform/shared/ids.ts';
import { useUppermostDialog } from './uppermost-dialog.ts';

const kinds = {
  info: { color: 'accent', Sign: Info },
  success: { color: 'accent', Sign: CircleCheck },
  warning: { color: 'red', Sign: TriangleAlert },
  error: { color: 'red', Sign: CircleAlert },
};

interface Message {
  title: string;
  text?: ReactNode;
  /** "warning" before something that can't be undone. */
  kind?: keyof typeof kinds;
}

interface Question extends Message {
  confirm: string;
  cancel: string;
}

interface Dialog extends Message {
  id: string;
  /** The text of the confirming button. Without one the dialog stays until the work has ended of which it tells. */
  confirm?: string;
  cancel?: string;
  /** Nothing (undefined) when it was closed without either button. */
  answer(isConfirmed: boolean | undefined): void;
}

/** The dialogs that wait: the oldest one shows. */
const waiting = observable.array<Dialog>([], { deep: false });

const remove = (id: string) => runInAction(() => waiting.replace(waiting.filter(other => other.id !== id)));

const show = (dialog: Omit<Dialog, 'id' | 'answer'>) =>
  new Promise<boolean | undefined>(resolve => {
    const id = randomId();
    const answer = (isConfirmed: boolean | undefined) => {
      remove(id);
      resolve(isConfirmed);
    };
    runInAction(() => waiting.push({ ...dialog, id, answer }));
  });

/** Asks before something important happens. Only the confirming button means yes. */
export const ask = async (question: Question): Promise<boolean> => (await show(question)) === true;

/** Lets people choose between two ways. Gives whether they took the confirming button; nothing when they took neither. */
export const choose = (question: Question): Promise<boolean | undefined> => show(question);

/** Shows a message that has to be read. Ends when the dialog is closed. */
export const tell = async (message: Message): Promise<void> => {
  await show({ ...message, confirm: i18n.__('close') });
};

/** Shows what is going on for as long as the work takes. People can't close it. */
export async function showDuring<T>(message: Pick<Message, 'title' | 'text'>, work: Promise<T>): Promise<T> {
  const id = randomId();
  runInAction(() => waiting.push({ ...message, id, answer: () => {} }));
  try {
    return await work;
  } finally {
    remove(id);
  }
}

/** Shows why something failed. */
export const tellFailure = (error: unknown): Promise<void> =>
  tell({ kind: 'error', title: i18n.__('page_failed_caption'), text: whyFailed(error) });

const Shown = observer(({ dialog }: { dialog: Dialog }) => {
  const { kind = 'info', title, text, confirm, cancel, answer } = dialog;
  const { color, Sign } = kinds[kind];
  useUppermostDialog(true, () => answer(undefined));
  return (
    <Modal
      opened
      onClose={() => answer(undefined)}
      withCloseButton={false}
      title={
        <Group gap="sm" wrap="nowrap" align="start">
          {confirm ? (
            <ThemeIcon color={color} variant="light" radius="xl" size="lg">
              <Sign size={20} aria-hidden />
            </ThemeIcon>
          ) : (
            <Loader size={34} />
          )}
          <Text component="span" fw={650} fz="lg" mt={2}>
            {title}
          </Text>
        </Group>
      }
    >
      {text && (
        <Text component="div" pl={46} style={{ overflowWrap: 'anywhere' }}>
          {text}
        </Text>
      )}
      {confirm && (
        <Group justify="flex-end" mt="lg">
          {cancel && (
            <Button variant="default" onClick={() => answer(false)} data-autofocus>
              {cancel}
            </Button>
          )}
          <Button color={cancel ? color : undefined} onClick={() => answer(true)} data-autofocus={!cancel || undefined}>
            {confirm}
          </Button>
        </Group>
      )}
    </Modal>
  );
});

/** Draws the dialogs of `ask`, `tell` and the like. */
export const Dialogs = observer(() => waiting[0] && <Shown key={waiting[0].id} dialog={waiting[0]} />);
