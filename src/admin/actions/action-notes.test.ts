/*
 * Checks which note an action gets in its chain: a table runs kinds, settings and surroundings
 * through `noteOf`, and a separate test covers the wording of a property check. Table rows name
 * their texts by the end of the key, so they don't depend on the wording.
 */
import { expect, test } from 'vitest';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { ActionKind, ActionSettings } from '#model/content/actions.ts';
import { noteOf } from './action-notes.ts';

/**
 * Takes the end off each matching key: `admin_gametype_actions_info_answer` gives `answer`, other
 * keys drop out. A misspelt name in the table thus fails the type check.
 */
type Info = TextKey extends infer K ? (K extends `admin_gametype_actions_info_${infer Name}` ? Name : never) : never;
const text = (name: Info) => i18n.__(`admin_gametype_actions_info_${name}` as TextKey);

interface Case {
  kind: ActionKind;
  settings?: ActionSettings;
  quiz?: boolean;
  /** The note as it stands in the list of a game type. */
  full?: boolean;
  /**
   * The mark, then the texts in the order in which they are joined. Left out, it means that no
   * note is expected.
   */
  note?: [mark: 'blocking' | 'semi-blocking', ...texts: Info[]];
}

const checked = { manualCheck: true };
/**
 * A number counts as a limit; the row with `unlimited` shows that this word doesn't.
 */
const limited = { timeoutLimit: 60 };

// Neighbouring rows often differ in one condition. A survey with a limit, for example, blocks in a
// copy, but with `full` it is semi-blocking and mentions the time.
test.each<Case>([
  { kind: 'askmcquestion', note: ['blocking', 'answer'] },
  { kind: 'askmcquestion', settings: limited, quiz: true, note: ['semi-blocking', 'answer_quizmode', 'times_up'] },
  { kind: 'askmcquestion', settings: { isSurvey: true, ...limited }, note: ['blocking', 'answer'] },
  {
    kind: 'askmcquestion',
    settings: { isSurvey: true, ...limited },
    full: true,
    note: ['semi-blocking', 'answer_quizmode', 'in_time'],
  },
  { kind: 'askopenquestion', settings: checked, note: ['blocking', 'approval'] },
  {
    kind: 'askopenquestion',
    settings: { ...checked, manualCheckMode: 'autoReview' },
    note: ['blocking', 'auto_approval'],
  },
  {
    kind: 'askopenquestion',
    settings: { ...checked, reviewStep: true, timeoutLimit: 'unlimited' },
    quiz: true,
    note: ['semi-blocking', 'submit'],
  },
  { kind: 'askphoto', note: ['semi-blocking', 'sendphoto'] },
  { kind: 'askphoto', settings: checked, note: ['blocking', 'approval'] },
  { kind: 'askphoto', settings: checked, quiz: true, note: ['semi-blocking', 'approval_quizmode'] },
  {
    kind: 'askvideo',
    settings: { ...checked, ...limited, reviewStep: true },
    quiz: true,
    note: ['semi-blocking', 'video_submit'],
  },
  { kind: 'choicepicker', settings: limited, note: ['semi-blocking', 'choicepicker'] },
  { kind: 'sendmessage' },
  { kind: 'sendmessage', settings: { readConfirm: true }, note: ['semi-blocking', 'readconfirm'] },
  { kind: 'takeproperty' },
  { kind: 'takeproperty', full: true, note: ['semi-blocking', 'take_property'] },
  { kind: 'fireblank', settings: { appliesTo: 'other' } },
  { kind: 'fireblank', settings: { appliesTo: 'other' }, full: true, note: ['semi-blocking', 'fireblank_other'] },
  { kind: 'starttimer', full: true },
])('$kind with $settings (quiz: $quiz, game type: $full) has the note $note', ({ kind, settings = {}, ...at }) => {
  const { quiz = false, full = false, note } = at;
  // `full` is turned round into `isCopy`, so rows that don't set it test a copy.
  const found = noteOf(
    { actionType: kind, genericProperties: settings },
    { isQuiz: quiz, isCopy: !full, property: 'Points' },
  );
  // `answer_quizmode` and `times_up` become two texts with a space between, as `noteOf` joins
  // them. Without a note both sides are undefined.
  expect(found).toEqual(note && { mark: note[0], text: (note.slice(1) as Info[]).map(text).join(' ') });
});

test('a check says what it compares', () => {
  const action = { actionType: 'checkproperty', genericProperties: { operator: 'greaterThan', value: 5 } } as const;
  const note = noteOf(action, { isQuiz: false, isCopy: true, property: 'Points' });
  // Spelled out in English, unlike the table, to cover how property, operator and value are filled
  // in. In a quiz the mark would be semi-blocking.
  expect(note).toEqual({ mark: 'blocking', text: 'What follows happens only if “Points” is more than 5.' });
});
