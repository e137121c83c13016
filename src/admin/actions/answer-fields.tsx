/*
 * Draws the form fields for a question's answers: the lettered texts and the right letter, the
 * tries after a failure, a game leader's verdict, and the texts of an open question. The
 * components share one form through useActionEditor and keep no values of their own. Rules such as
 * needsText and hasAward come from action-values.ts. There settingsOf applies the same conditions
 * when saving, so a change to what shows here has to agree with what is sent there. The editing
 * language picks the text or letter at hand, while the selected languages decide what is required
 * or warned about.
 */
import { Select, Switch, Text } from '@mantine/core';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { languageName } from '#core/i18n/text-languages.ts';
import type { AnswerLetter } from '#model/content/actions.ts';
import { isShortAnswer } from '#model/content/answer-details.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { selectedLangs } from '../gametype/editor-state.ts';
import { useActionEditor, useField } from './action-editor.ts';
import { read } from './action-summary.ts';
import { hasAward, needsText, withRightLetter } from './action-values.ts';
import { getProperties } from './editing-level.ts';
import { Choice, Flag, type Option, Row, TextsField, TypedField } from './fields.tsx';
import { times } from './time-limits.ts';

const letters: readonly AnswerLetter[] = ['A', 'B', 'C', 'D'];

/**
 * One lettered text, with an error key that also makes it required. A and B are needed in each
 * language. C or D is needed if it is right in a selected language and no other language has a
 * text for it: with C right and answerC { en: '3' }, the field is required while editing English,
 * but not while editing Dutch.
 */
const Answer = observer(({ letter }: { letter: AnswerLetter }) => {
  const { form } = useActionEditor();
  const isNeeded = needsText(form.values, letter, clientState.get(editingLang) ?? '', clientState.get(selectedLangs));
  return (
    <TextsField
      name={`answer${letter}`}
      label={() => i18n.__('admin_answer_letter', { letter })}
      required={isNeeded ? 'admin_answer_error_text' : undefined}
    />
  );
});

/** Players get a button for each answer that has a text; the first two always have one. */
export const answers = (
  <>
    <Row>
      <Answer letter="A" />
      <Answer letter="B" />
    </Row>
    <Row>
      <Answer letter="C" />
      <Answer letter="D" />
    </Row>
  </>
);

/**
 * Chooses the right letter, which may differ from language to language. A choice holds in all languages in which nobody
 * has chosen; the form warns of the letters of the others, so that none stays wrong unseen.
 */
export const CorrectAnswer = observer(() => {
  const { form } = useActionEditor();
  const language = clientState.get(editingLang) ?? '';
  const languages = clientState.get(selectedLangs);
  // The field's value holds the letters of all languages, so it is kept apart from the props that
  // are spread. The value and onChange given after the spread then deal with the letter of one
  // language.
  const { value, ...field } = useField('answerCorrect');
  // Languages without a letter are passed over. With { en: 'A', nl: 'C', de: 'A' }, editing
  // English warns of nl alone, and editing Dutch warns of both others.
  const others = languages.filter(other => value?.[other] && value[other] !== value[language]);
  // Letters and lettersChosenIn must go into the form together, because the next choice reads the
  // latter to know which letters to keep. In a new question, B chosen in English goes to every
  // language; C chosen in Dutch afterwards also changes German, but leaves English at B. An empty
  // choice changes nothing.
  const choose = (chosen: AnswerLetter | null) => {
    if (chosen) form.setValues(withRightLetter(form.getValues(), language, chosen));
  };
  return (
    <Select
      {...field}
      label={i18n.__('admin_correct_answer')}
      description={
        others.length > 0 && (
          <Text span inherit c="orange.9" fw={650}>
            <TriangleAlert size={14} style={{ verticalAlign: 'text-bottom' }} aria-hidden />{' '}
            {others.map(other => `${languageName(other)}: ${value?.[other]}`).join(', ')}
          </Text>
        )
      }
      required
      allowDeselect={false}
      data={letters}
      value={value?.[language] ?? null}
      onChange={choose}
    />
  );
});

/**
 * 'unlimited' is also what valuesOf fills in for a record without a retryLimit, so such an action
 * matches the first option.
 */
const tries: readonly Option[] = [
  ['unlimited', 'admin_unlimited'],
  [1, () => '1 ×'],
  [2, () => '2 ×'],
  [3, () => '3 ×'],
];
const waits: readonly Option[] = [
  ['none', 'admin_retry_try_timeout_direct'],
  ...times(30, 60, 90, 120, 180, 240, 300, 600),
];

/** The tries that a team has after a wrong answer, or a rejected one. A quiz goes on after each. */
export const Retry = observer(() => {
  // The hook has to run before the early return, as React needs the same hooks at each render.
  const { form, trigger } = useActionEditor();
  if (trigger?.genericProperties.eventQuizMode) return null;
  // Switching retries off hides both choices but keeps their values in the form, so they return
  // when it is switched on again. A save leaves them out meanwhile, by the same test of
  // retryAllowed in countsWhile.
  return (
    <>
      <Flag name="retryAllowed" label="admin_retry" help="admin_retry_caption" />
      {form.values.retryAllowed && (
        <Row>
          <Choice name="retryLimit" label="admin_retry_try_count" options={tries} />
          <Choice name="retryTimeout" label="admin_retry_try_timeout" options={waits} />
        </Row>
      )}
    </>
  );
});

/**
 * The list includes 1, the step that an action has where no range is stored.
 */
const steps: readonly Option[] = [1, 5, 10, 25, 100, 1000].map(step => [step, () => String(step)]);

/** The points that the game leader gives beside a verdict. */
const Award = observer(() => {
  // Points can be given for number properties alone. Their labels are functions because they are
  // read from the game's own texts, not looked up by a text key.
  const properties = getProperties('number').map(
    property => [property._id, () => read(property.propertyName)] as const,
  );
  return (
    <>
      <Choice
        name="propertyAwardProperty"
        label="admin_manualcheck_property_award_property"
        required
        options={properties}
      />
      <Row>
        <TypedField
          name="propertyAwardRange.min"
          label={() => fixed.least}
          required
          pattern="integer"
          error="admin_error_numeric"
        />
        <TypedField
          name="propertyAwardRange.max"
          label={() => fixed.most}
          required
          pattern="integer"
          error="admin_error_numeric"
        />
        <Choice name="propertyAwardRange.step" label="admin_manualcheck_property_award_steps" options={steps} />
      </Row>
    </>
  );
});

/** Whether and how a game leader judges the answer. */
export const ManualCheck = observer(() => {
  const { form, kind, trigger } = useActionEditor();
  const { manualCheck, propertyAwardProperty } = form.values;
  // Automatic review is offered for open questions alone. 'default' matches the mode that valuesOf
  // and newValues fill in where none is set.
  const modes: readonly Option[] = [
    ['default', 'admin_manualcheck_default_mode'],
    ...(kind === 'askopenquestion' ? [['autoReview', 'admin_manualcheck_auto_mode'] as const] : []),
    ['propertyAward', 'admin_manualcheck_property_award_mode'],
  ];
  // Runs after any mode is chosen and keeps a property that is already set. Otherwise it takes the
  // first number property, or undefined if there is none. In the other modes the suggestion does
  // no harm, since propertyAwardProperty is saved only while hasAward holds.
  const suggestProperty = () =>
    form.setFieldValue('propertyAwardProperty', propertyAwardProperty ?? getProperties('number')[0]?._id);
  return (
    <>
      <Flag name="manualCheck" label="admin_manualcheck" help="admin_manualcheck_caption" />
      {manualCheck && (
        <>
          <Choice name="manualCheckMode" label="admin_manualcheck_mode" options={modes} onChosen={suggestProperty} />
          {hasAward(form.values) && <Award />}
          {/* A quiz never waits for a verdict, whatever its actions say. */}
          {trigger?.genericProperties.eventQuizMode && (
            <Switch
              label={i18n.__('admin_review_step')}
              description={i18n.__('admin_review_step_caption')}
              checked
              readOnly
              disabled
            />
          )}
        </>
      )}
    </>
  );
});

/** The texts that an open question takes for right. */
export const OpenAnswer = observer(() => {
  const { form } = useActionEditor();
  const isShort = isShortAnswer(form.values, clientState.get(selectedLangs));
  const hasBoxes = !!form.values.codeInput;
  // Once the answer is too long for boxes, the flag below disappears, but codeInput has no entry
  // in countsWhile and would still be saved as true. So it is switched off here, after rendering.
  // Testing hasBoxes stops further writes once it is false. Shortening the answer later shows the
  // flag again, switched off.
  useEffect(() => {
    if (!isShort && hasBoxes) form.setFieldValue('codeInput', false);
  }, [isShort, hasBoxes, form.setFieldValue]);
  return (
    <>
      <TextsField name="answer" label="admin_answer" required="admin_openquestion_answer_error_text" />
      <TextsField name="altAnswer" label="admin_openquestion_alt_answer" />
      {isShort && <Flag name="codeInput" label="admin_code_input" help="admin_code_input_caption" />}
      <Flag name="looseMatching" label="admin_loose_matching" help="admin_loose_matching_caption" />
    </>
  );
});
