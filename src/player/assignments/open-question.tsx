import { observer } from 'mobx-react-lite';
import type { FormEvent } from 'react';
import { oneAnswer } from '#allowances.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { clientState } from '#platform/client/page.ts';
import { languageOfAssignment } from '#ui/assignment-language.ts';
import { noticeLater } from '#ui/notices.ts';
import { useGrowingField } from '#ui/use-growing-field.ts';
import { Button } from '../ui/button.tsx';
import { PinField } from '../ui/pin-field.tsx';
import { useTheme } from '../ui/theme.ts';
import type { AnswerFormProps } from './answer-form.tsx';

/** A question that players answer in their own words, or in boxes when its answer is a short code. */
export const OpenQuestion = observer(({ assignment, disabled, sent, draft, submitEvent }: AnswerFormProps) => {
  const theme = useTheme();
  const answer = clientState.get(draft);
  const growing = useGrowingField(answer);
  const change = (text: string) => clientState.set(draft, text || undefined);
  const { codeInput, multiline, answerDetails } = assignment.userAction;
  const language = languageOfAssignment(assignment.userAction);
  const { answerLength = 0, numeric = false } = (codeInput && answerDetails?.[language]) || {};

  const sendAnswer = (event: FormEvent) => {
    event.preventDefault();
    const text = answer.trim();
    if (text) return submitEvent({ answer: text });
    const message = i18n.__('player_assignments_answer_empty_error');
    noticeLater(message, 0, 'error', { theme, type: 'error', message });
  };

  const caption = i18n.__('player_assignments_answer_input_caption');
  const field = {
    className: 'answerField',
    style: themeProvider.inputField(theme),
    'aria-label': caption,
    placeholder: caption,
    disabled,
    maxLength: oneAnswer,
    value: answer,
  };
  return (
    <form className="openQuestion" onSubmit={sendAnswer}>
      {answerLength ? (
        <PinField
          // The boxes begin anew after each reply, when a wrong answer is gone, and for the code of another language.
          key={`${draft.name} ${disabled} ${answerLength}`}
          label={caption}
          length={answerLength}
          kind={numeric ? 'digits' : 'any'}
          language={language}
          initial={answer}
          disabled={disabled}
          onChange={change}
        />
      ) : multiline ? (
        <textarea
          key={draft.name}
          ref={growing}
          {...field}
          rows={4}
          onChange={event => change(event.currentTarget.value)}
        />
      ) : (
        <input
          // Another question may open under the fingers of a player who writes: it mustn't get the rest of the answer.
          key={draft.name}
          {...field}
          autoComplete="off"
          enterKeyHint="send"
          onChange={event => change(event.currentTarget.value)}
        />
      )}
      <Button
        type="submit"
        disabled={disabled || (answerLength > 0 && answer.length !== answerLength)}
        aria-busy={!!sent}
      >
        {i18n.__('player_assignments_send_answer_buttontext')}
      </Button>
    </form>
  );
});
