import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { parseMarkdown, withoutMarks } from '#core/inline-marks.ts';
import { translatePrioritized } from '#core/languages.ts';
import { languageOfAssignment } from '#ui/assignment-language.ts';
import { Button } from '../ui/button.tsx';
import type { AnswerFormProps } from './answer-form.tsx';
import { useQuickAnswer } from './quick-answer.ts';

interface ChoiceProps {
  label?: string;
  letter?: string;
  disabled: boolean;
  isSent: boolean;
  onChoose(): void;
}

const Choice = observer(({ label, letter, disabled, isSent, onChoose }: ChoiceProps) => (
  <Button className="choice" data-letter={letter} disabled={disabled} aria-busy={isSent} onClick={onChoose}>
    <span>{parseMarkdown(label)}</span>
  </Button>
));

const letters = ['A', 'B', 'C', 'D'] as const;

/** A question with up to four answers to choose from. */
export const MCQuestion = observer(
  ({ assignment: { userAction }, disabled, sent, draft, submitEvent }: AnswerFormProps) => {
    const sendAnswer = useQuickAnswer(draft.name, submitEvent, answer => ({
      text: i18n.__('player_assignments_quick_answer_body', { answer }),
      confirm: i18n.__('player_assignments_quick_answer_confirm'),
    }));
    const language = languageOfAssignment(userAction);
    const choices = letters.map(letter => ({ letter, label: userAction[`answer${letter}`]?.[language] }));
    return choices
      .filter(({ letter, label }) => label || letter === 'A' || letter === 'B')
      .map(({ letter, label }) => (
        <Choice
          key={letter}
          letter={letter}
          label={label}
          disabled={disabled}
          isSent={sent?.answer === letter}
          onChoose={() => sendAnswer({ answer: letter }, `${letter} ${withoutMarks(label)}`)}
        />
      ));
  },
);

/** A choice that decides where the game goes on. */
export const ChoicePickerQuestion = observer(
  ({ assignment: { userAction }, disabled, sent, draft, submitEvent }: AnswerFormProps) => {
    const sendAnswer = useQuickAnswer(draft.name, submitEvent, answer => ({
      text: i18n.__('player_assignments_quick_choice_body', { answer }),
      confirm: i18n.__('player_assignments_quick_choice_confirm'),
    }));
    const { options = [] } = userAction;
    const language = i18n.getLanguage() ?? '';
    // Options that nobody has translated show as they were written: without any the game would end here.
    const isTranslated = options.some(({ key }) => key?.[language]);
    return options.map(({ key, targetEventId }, i) => {
      const label = isTranslated ? key?.[language] : translatePrioritized(key);
      const answer = withoutMarks(label);
      return (
        label && (
          <Choice
            // biome-ignore lint/suspicious/noArrayIndexKey: two options may lead to the same trigger.
            key={i}
            label={label}
            disabled={disabled}
            isSent={sent?.answer === answer && sent.targetEventId === targetEventId}
            onChoose={() => sendAnswer({ answer, targetEventId }, answer)}
          />
        )
      );
    });
  },
);
