/*
 * Holds the forms of the actions that ask players something, and of takeproperty, as fixed
 * elements under their kinds. The elements take no values: their fields find the edited action
 * through useActionEditor, so one element such as the question can stand in several forms. Parts
 * that depend on other settings are wrapped in observers, which show or hide them as the form
 * changes.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import type { ActionKind } from '#model/content/actions.ts';
import { canFail, hasRightAnswer } from '#model/content/in-effect.ts';
import { useActionEditor } from './action-editor.ts';
import { counts } from './action-values.ts';
import { answers, CorrectAnswer, ManualCheck, OpenAnswer, Retry } from './answer-fields.tsx';
import { Opening, TimeLimit, Title } from './assignment-fields.tsx';
import { ChoicePickerForm } from './choice-picker-form.tsx';
import { ErrorMessage } from './error-message.tsx';
import { Choice, Flag, TextsField, TypedField } from './fields.tsx';
import { MediaSection } from './media/media-section.tsx';
import { Change, PropertySelect, Value } from './property-forms.tsx';

/** Shows fields only while some answers are right and others wrong. */
const WhereOneIsRight = observer(({ children }: { children: ReactNode }) => {
  // Hiding takes the fields off the page but clears nothing in the form, so a flag that is
  // switched back brings the earlier entries back. What counts is sorted out on saving.
  const { form } = useActionEditor();
  return hasRightAnswer(form.values) && children;
});

/** Shows fields only while an answer can be wrong, or be rejected. */
const WhereItCanFail = observer(({ children }: { children: ReactNode }) => {
  // This differs from having a right answer: a survey has none, yet it can fail once the game
  // leader may reject answers with manualCheck.
  const { form } = useActionEditor();
  return canFail(form.values) && children;
});

/**
 * Five of the six forms begin with this; takeproperty asks no question and places its title
 * further down.
 */
const question = (
  <>
    <TextsField name="question" label="admin_question" long required="admin_question_error_text" />
    <Title />
  </>
);
/**
 * More tries and a message for failure make sense only together with a possible failure, so one
 * condition covers both.
 */
const failure = (
  <WhereItCanFail>
    <Retry />
    <ErrorMessage />
  </WhereItCanFail>
);
const survey = <Flag name="isSurvey" label="admin_survey" help="admin_survey_caption" />;

const Swap = observer(() => {
  // Whether the flag means anything depends on other values. With the operator product, for one, a
  // save sends no swap.
  const { form } = useActionEditor();
  return counts('swap', form.values) && <Flag name="swap" label="admin_swap" help="admin_swap_caption" />;
});

/**
 * The survey flag stands above the fields that it hides, so nothing jumps over the author's
 * cursor. A choicepicker has no failure part. The satisfies at the end refuses names that are no
 * kinds, but keeps the exact list of names for those who use it.
 */
export const questionForms = {
  askmcquestion: (
    <>
      {question}
      {answers}
      {survey}
      <WhereOneIsRight>
        <CorrectAnswer />
      </WhereOneIsRight>
      <MediaSection />
      <TimeLimit />
      {failure}
      <Opening />
    </>
  ),
  askopenquestion: (
    <>
      {question}
      {survey}
      <WhereOneIsRight>
        <OpenAnswer />
      </WhereOneIsRight>
      <Flag name="multiline" label="admin_multiline" help="admin_multiline_caption" />
      <ManualCheck />
      <MediaSection />
      <TimeLimit />
      {failure}
      <Opening />
    </>
  ),
  choicepicker: (
    <>
      {question}
      <ChoicePickerForm />
      <MediaSection />
      <TimeLimit />
      <Opening />
    </>
  ),
  askphoto: (
    <>
      {question}
      <MediaSection />
      <Choice
        name="sourceType"
        label="admin_photo_source"
        otherwise="camera"
        options={[
          ['camera', 'admin_photo_source_camera'],
          ['gallery', 'admin_photo_source_gallery'],
        ]}
      />
      <ManualCheck />
      {failure}
      <Opening />
    </>
  ),
  askvideo: (
    <>
      {question}
      <MediaSection />
      <Flag name="highQuality" label="admin_high_quality" help="admin_high_quality_caption" />
      <TypedField
        name="duration"
        label="admin_video_duration"
        placeholder="admin_video_duration_placeholder"
        pattern="integer"
        error="admin_error_numeric"
      />
      <ManualCheck />
      {failure}
      <Opening />
    </>
  ),
  takeproperty: (
    <>
      <PropertySelect />
      <Change />
      <Value />
      <Swap />
      <Title />
      <TextsField name="message" label="message" long />
      <MediaSection />
      <Opening />
    </>
  ),
} satisfies Partial<Record<ActionKind, ReactNode>>;
