import { useRef, useState } from 'react';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { AnswerData } from '#model/play/progress.ts';
import { ask } from '../ui/dialogs.tsx';

/** The question about a choice that came very soon: its text, and that of the confirming button. */
type Doubt = (answer: string) => { text: string; confirm: string };

/**
 * Sends choices; one that comes sooner than anybody reads is confirmed first. `shown` is the choice as the player reads
 * it. A player who has answered is ready for the next question; one that opens by itself may lie under a finger that
 * meant the one before.
 */
export function useQuickAnswer(question: string, submitEvent: (data: AnswerData) => void, doubt: Doubt) {
  const [read, setRead] = useState(() => ({ question, since: Date.now() }));
  const answered = useRef<string>(undefined);
  if (read.question !== question) {
    setRead({ question, since: answered.current === read.question ? read.since : Date.now() });
  }
  return async (data: AnswerData, shown: string): Promise<void> => {
    const isQuick = Date.now() - read.since < globals.MIN_ANSWER_TIME;
    const warning = {
      title: i18n.__('player_assignments_quick_answer_caption'),
      cancel: i18n.__('player_assignments_quick_answer_cancel'),
      ...doubt(shown),
    };
    if (isQuick && !(await ask(warning))) return;
    answered.current = question;
    submitEvent(data);
  };
}
