import './answer-form.css';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import type { AskingKind } from '#model/content/action-kinds.ts';
import type { AnswerData, UserAction } from '#model/play/progress.ts';
import type { StateKey } from '#platform/client/state.ts';
import { ChoicePickerQuestion, MCQuestion } from './choice-forms.tsx';
import { PhotoQuestion, VideoQuestion } from './media-forms.tsx';
import { PagedMessage, ReadConfirm } from './message-forms.tsx';
import type { Assignment } from './open-assignments.ts';
import { OpenQuestion } from './open-question.tsx';
import type { Paging } from './paging.ts';
import { TeamPicker } from './team-picker.tsx';

export interface AnswerFormProps {
  assignment: Assignment;
  /** This phone may not answer, or waits for the reply to an answer. */
  disabled: boolean;
  /** The answer that is on its way. The button that has sent it says so by `aria-busy`. */
  sent?: AnswerData;
  /** The state that keeps the answer until it has arrived. */
  draft: StateKey<string>;
  /** The confirming button's text, where the assignment has its own. */
  continueText?: string;
  paging: Paging;
  submitEvent(data: AnswerData): void;
}

/** How each kind of assignment is answered. */
const forms: Record<AskingKind, ComponentType<AnswerFormProps>> = {
  askmcquestion: MCQuestion,
  choicepicker: ChoicePickerQuestion,
  askopenquestion: OpenQuestion,
  askphoto: PhotoQuestion,
  askvideo: VideoQuestion,
  fireblank: TeamPicker,
  takeproperty: TeamPicker,
  sendmessage: ReadConfirm,
  sendassignmentmessage: PagedMessage,
};

const formOf = ({ actionType, pages }: UserAction): ComponentType<AnswerFormProps> | undefined =>
  actionType === 'sendassignmentmessage' && !pages?.length ? undefined : forms[actionType as AskingKind];

export const canBeAnswered = (userAction: UserAction): boolean => formOf(userAction) !== undefined;

export const AnswerForm = observer((props: AnswerFormProps) => {
  const { userAction } = props.assignment;
  const Form = formOf(userAction);
  if (!Form) return null;
  return (
    <div className={`answerForm ${userAction.actionType}`}>
      <Form {...props} />
    </div>
  );
});
