import { useState } from 'react';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { AnswerData } from '#model/play/steps.ts';
import { ask } from '../ui/dialogs.tsx';

/** What a choice that came very soon is asked: its text, and that of the confirming button. */
type Doubt = (answer: string) => { text: string; confirm: string };

/** Sends choices; one that comes sooner than anybody reads is confirmed first. `shown` is how the player reads it. */
export function useQuickAnswer(submitEvent: (data: AnswerData) => void, doubt: Doubt) {
  const [shownAt] = useState(Date.now);
  return async (data: AnswerData, shown: string): Promise<void> => {
    const isQuick = Date.now() - shownAt < globals.MIN_ANSWER_TIME;
    const question = {
      title: i18n.__('player_assignments_quick_answer_caption'),
      cancel: i18n.__('player_assignments_quick_answer_cancel'),
      ...doubt(shown),
    };
    if (!isQuick || (await ask(question))) submitEvent(data);
  };
}
