import './answer-form.css';
import type { ComponentType } from 'react';
import type { ActionKind } from '#model/content/actions.ts';
import type { AnswerData, UserAction } from '#model/play/steps.ts';
import type { StateKey } from '#platform/client/state.ts';
import { ChoicePickerQuestion, MCQuestion } from './choice-forms.tsx';
import { PagedMessage, ReadConfirm } from './message-forms.tsx';
import { OpenQuestion } from './open-question.tsx';
import type { Paging } from './paging.ts';

export interface AnswerFormProps {
  /** This phone may not answer, or waits for the reply to an answer. */
  disabled: boolean;
  userAction: UserAction;
  /** Where the answer is kept until it has arrived. */
  draft: StateKey<string>;
  /** The confirming button's text, where the assignment has its own. */
  continueText?: string;
  paging: Paging;
  submitEvent(data: AnswerData): void;
}

/** How each kind of assignment is answered. */
const forms: Partial<Record<ActionKind, ComponentType<AnswerFormProps>>> = {
  askmcquestion: MCQuestion,
  choicepicker: ChoicePickerQuestion,
  askopenquestion: OpenQuestion,
  sendmessage: ReadConfirm,
  sendassignmentmessage: PagedMessage,
};

export const canBeAnswered = ({ actionType, pages }: UserAction): boolean =>
  actionType in forms && !(actionType === 'sendassignmentmessage' && !pages?.length);

export function AnswerForm({ isSending, ...props }: AnswerFormProps & { isSending: boolean }) {
  const Form = canBeAnswered(props.userAction) && forms[props.userAction.actionType];
  if (!Form) return null;
  return (
    <div className={`answerForm ${props.userAction.actionType}`} aria-busy={isSending}>
      <Form {...props} />
    </div>
  );
}
