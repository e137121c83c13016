/*
 * Tests what a save of an action sends, from the values of the form to the operation that is
 * called. The page, the group, the collections and the caller of operations are replaced, so
 * addAction and changeImage run for real while their calls land in a list. The first tests look
 * only at the settings made from values; the later ones follow whole saves and read that list. The
 * page and group are shared and changed by tests, so a test that depends on them has to set them
 * itself.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Action, ActionKind, ActionSettings } from '#model/content/actions.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { provideLive } from '#platform/shared/collection.ts';
import { provideCaller } from '#platform/shared/operation.ts';
import { type ActionValues, newValues, settingsOf, valuesOf, withRightLetter } from './action-values.ts';
import { editedHome } from './editing-level.ts';
import { changeImage } from './media/media-changes.ts';
import { firstPage } from './message-pages.ts';
import { turnedInto } from './new-action.ts';
import { addAction } from './save-action.ts';

/**
 * Vitest moves the mocks above the imports, before this object exists. They may therefore read
 * page and group only inside their functions, which also lets a test change both later.
 */
const page = { name: 'gametype.edit', params: { _id: 'tour' } };
let group: string | undefined;
vi.mock('#ui/navigation.ts', () => ({ currentPage: () => page }));
vi.mock('#platform/client/page.ts', () => ({ clientState: { get: () => group } }));

/**
 * The type of this property is what a save has to add by itself: the expected calls below contain
 * propertyType, though the values name only the property.
 */
const properties = [{ _id: 'score', propertyType: 'number', gameTypeId: 'tour' }];
// All collections give the same answers here: a search finds the score property, and a look for a
// single record finds nothing.
provideLive(() => ({ find: () => properties, findOne: () => undefined, count: () => 0 }) as never);

const said: unknown[][] = [];
// Each call becomes one row with the name of the operation first and its arguments after it.
provideCaller(async (operation, args) => said.push([operation.operationName, ...args]));
beforeEach(() => {
  // Emptied in place, since the caller above keeps writing to this same array.
  said.length = 0;
});

/** The settings without texts that nobody has written yet, and without those of a missing sound. */
const chosen = ({ soundConfig: _, ...settings }: ActionSettings) =>
  Object.fromEntries(
    Object.entries(settings).filter(([, value]) => typeof value !== 'object' || Object.keys(value ?? {}).length),
  );

const failure = { errorMessageSetting: 'default' };
const answered = { openDirect: true, ...failure };
const switched = { value: true, appliesTo: 'team' };

// A row gives what is left once empty texts and the sound are taken out. The right answer appears
// twice, as A, because the settings are made for two languages. The options of a choicepicker stay
// although both are empty: a list of two has two keys, while an empty text has none.
test.each<[ActionKind, object]>([
  ['changeproperty', { value: true }],
  ['checkproperty', { value: true, ...failure }],
  ['takeproperty', { value: true, swap: true, openDirect: true }],
  ['askmcquestion', { answerCorrect: { en: 'A', nl: 'A' }, timeoutLimit: 'unlimited', ...answered }],
  ['choicepicker', { options: [{}, {}], timeoutLimit: 'unlimited', openDirect: true }],
  ['askopenquestion', { timeoutLimit: 'unlimited', ...answered }],
  ['askphoto', { sourceType: 'camera', ...answered }],
  ['askvideo', answered],
  ['sendmessage', { appliesTo: 'team', timeoutLimit: 'unlimited', openDirect: true }],
  ['sendchatmessage', { appliesTo: 'team' }],
  ['sendassignmentmessage', { pages: [firstPage], timeoutLimit: 'unlimited', openDirect: true }],
  ['starttimer', {}],
  ['pausetimer', {}],
  ['stoptimer', {}],
  ['fireblank', { appliesTo: 'self', openDirect: true }],
  ['changelatlngvisible', switched],
  ['changelatlngactive', switched],
  ['changelatlngactivevisible', switched],
  ['placeuserlatlng', {}],
  ['changelatlngcompass', { ...switched, openDirect: true }],
  ['changeuserbuttonvisible', switched],
  ['changeuserbuttonactive', switched],
  ['changeuserbuttonactivevisible', switched],
  ['changeallvisibleinactive', { changeAllVisibleInactiveValueTo: 'active' }],
  ['changemapoverlay', { visible: true }],
  ['changemapgpx', { visible: true }],
  ['changeothersvisible', { visible: true }],
  ['changeteamvisible', { visible: false }],
  ['changeteamicon', {}],
  ['changeshowhighscores', { visible: false }],
  ['stopgame', { appliesTo: 'team', endGameMode: 'default' }],
  ['callwebhook', {}],
])('a new %s of which only the kind was chosen is %j', (kind, settings) => {
  // toEqual passes over names whose value is undefined, so the rows needn't list those.
  expect(chosen(settingsOf(newValues(kind), ['en', 'nl']))).toEqual(settings);
});

const retry = { retryLimit: 2, retryTimeout: 60 } as const;
const award = { propertyAwardProperty: 'score', propertyAwardRange: { min: 0, max: 10, step: 5 } };
const blank = { errorMessageSetting: 'blank', errorEventId: 'hint' } as const;

// The third column is laid over the values of a new action, the fourth names only the settings to
// compare. An undefined there means that the save must not send a value. In the row about
// languages, the German text goes because the game lacks that language, but the Polish one stays
// because the author can't see it and so can't have meant to remove it.
test.each<[string, ActionKind, ActionSettings, Partial<Record<keyof ActionSettings, unknown>>]>([
  ['tries that are allowed', 'askphoto', { retryAllowed: true, ...retry }, retry],
  ['no tries while there are none', 'askphoto', retry, { retryLimit: undefined, retryTimeout: undefined }],
  [
    'no points for the own team where another’s are doubled',
    'takeproperty',
    { operator: 'product' },
    { swap: undefined },
  ],
  ['the trigger for a wrong answer', 'askmcquestion', blank, { errorEventId: 'hint' }],
  [
    'none where players read a text instead',
    'askmcquestion',
    { ...blank, errorMessageSetting: 'hidden' },
    { errorEventId: undefined },
  ],
  ['none where no answer is wrong', 'askmcquestion', { ...blank, isSurvey: true }, { errorEventId: undefined }],
  [
    'that of a survey whose answers the game leader may reject',
    'askopenquestion',
    { ...blank, isSurvey: true, manualCheck: true },
    blank,
  ],
  ['the award of a check', 'askvideo', { manualCheck: true, manualCheckMode: 'propertyAward', ...award }, award],
  [
    'no award of another check',
    'askvideo',
    { manualCheck: true, manualCheckMode: 'default', ...award },
    { manualCheckMode: 'default', propertyAwardRange: undefined, propertyAwardProperty: undefined },
  ],
  [
    'the texts of its own languages, and of those that the author can’t see',
    'askopenquestion',
    { title: { en: 'River', nl: '', de: 'Fluss', pl: 'Rzeka' }, answer: { en: 'AB12', nl: '', de: 'sieben' } },
    {
      title: { en: 'River', pl: 'Rzeka' },
      answer: { en: 'AB12' },
      answerDetails: { en: { answerLength: 4, numeric: false } },
    },
  ],
  [
    'boxes for digits',
    'askopenquestion',
    { answer: { nl: '1234 ' } },
    { answer: { nl: '1234' }, answerDetails: { nl: { answerLength: 4, numeric: true } } },
  ],
])('a save sends %s', (_, kind, settings, sent) => {
  const found = settingsOf({ ...newValues(kind), ...settings }, ['en', 'nl']);
  // Read by name, a setting that isn't there gives undefined as well, so both ways of leaving it
  // out pass. The digits show the order of work: "1234 " is trimmed first and then measured, which
  // gives 4 boxes and not 5.
  expect(Object.keys(sent).map(name => Reflect.get(found, name))).toEqual(Object.values(sent));
});

test('an action of another kind keeps what was written, not what was chosen', () => {
  // The title is a text and has to survive the change of kind; the image and the changes by
  // answers belong to the question.
  const question: ActionValues = {
    ...newValues('askmcquestion'),
    title: { en: 'River' },
    isSurvey: true,
    image: { url: 'a.png' },
    quizModePropertiesWithValues: { score: { operator: 'sum', value: 5 } },
  };
  // openDirect comes from the start values of the new kind, which shows that these are filled in
  // after the old ones were emptied.
  const settings = settingsOf(turnedInto('takeproperty', question), ['en']);
  expect(settings).toMatchObject({ title: { en: 'River' }, openDirect: true });
  for (const name of ['image', 'quizModePropertiesWithValues']) expect(settings).not.toHaveProperty(name);
});

const trigger = (eventQuizMode: boolean) =>
  ({ _id: 'gate', gameTypeId: 'tour', genericProperties: { eventQuizMode } }) as Trigger;

test('a new action names its trigger and property; only a quiz has changes by answers, and only whole ones', async () => {
  // Only score is whole: lives has no value and coins has no operator, so neither may be sent.
  const changes = { score: { operator: 'sum', value: 5 }, lives: { operator: 'dif' }, coins: { value: 3 } } as const;
  const values: ActionValues = { ...newValues('changeproperty'), property: 'score', value: '3' };
  for (const isQuiz of [true, false]) {
    const context = { home: { level: 'gameType' }, trigger: trigger(isQuiz), languages: ['en'] } as const;
    // Undefined in the place of the stored action makes this an add and not an update.
    await addAction({ ...values, quizModePropertiesWithValues: changes }, undefined, context);
  }
  const sent = { actionType: 'changeproperty', gameTypeId: 'tour', gameTypeEventId: 'gate', property: 'score' };
  const quiz = { quizModePropertiesWithValues: { score: changes.score } };
  // The first row is the quiz, the second the plain trigger. The latter still sends an empty
  // object for the changes, not nothing.
  expect(said).toEqual([
    ['addGameTypeEventAction', { ...sent, propertyType: 'number', genericProperties: { value: '3', ...quiz } }],
    [
      'addGameTypeEventAction',
      { ...sent, propertyType: 'number', genericProperties: { value: '3', quizModePropertiesWithValues: {} } },
    ],
  ]);
  // A new action needs its trigger for the id that it sends, so without one the save has to fail
  // instead of calling an operation.
  const context = { home: { level: 'gameType' }, trigger: undefined, languages: ['en'] } as const;
  await expect(addAction(values, undefined, context)).rejects.toThrow('has been removed');
});

const action = {
  _id: 'note',
  actionType: 'sendchatmessage',
  genericProperties: { message: { en: 'Hi', nl: 'Hoi' }, image: { url: 'a.png' }, arButton: { en: 'Look' } },
} as Partial<Action> as Action;

// The name of the page and the group decide together where a save goes. A game type is addressed
// by the id of the action alone and also gets its kind; a Location or a group puts its own id
// first.
test.each([
  [
    'gametype.edit',
    undefined,
    'updateGameTypeEventAction',
    ['note'],
    ['sendchatmessage'],
    'updateGameTypeEventActionImage',
  ],
  ['game.rollout.edit', undefined, 'updateGameAction', ['tour', 'note'], [], 'updateGameActionImage'],
  ['game.rollout.edit', 'monday', 'updateGroupGameAction', ['monday', 'note'], [], 'updateGroupGameActionImage'],
])(
  'on %s with the group %s a save calls %s and leaves the media to their own operations',
  async (name, ofGroup, operation, ids, kind, ofImage) => {
    Object.assign(page, { name });
    group = ofGroup;
    // The home is taken while the page is still the right one. The page and group change right
    // after it, so the calls below come out right only if they go by this home and not by the
    // current page.
    const home = editedHome();
    // The page goes on to another game while a file is on its way.
    Object.assign(page, { name: 'game.rollout.edit' });
    group = 'tuesday';
    await addAction(valuesOf(action), action, { home, trigger: undefined, languages: ['en'] });
    await changeImage(home, 'note', { url: 'b.png' }, 'en', undefined);
    // The save comes first in the list and the image second, in the order of the two calls above.
    const [[first, ...args] = [], image] = said;
    // Only texts are compared here; the record with the settings is an object and is checked on
    // its own below.
    expect([first, ...args.filter(arg => typeof arg === 'string')]).toEqual([operation, ...ids, ...kind]);
    const record = args.find(arg => typeof arg === 'object') as { genericProperties: ActionSettings };
    // A Location or group may be played in another language later.
    const message = home.level === 'gameType' ? { en: 'Hi' } : { en: 'Hi', nl: 'Hoi' };
    const { message: sent, arButton } = record.genericProperties;
    expect({ sent, arButton }).toEqual({ sent: message, arButton: { en: 'Look' } });
    // If the save sent the image too, it could put an old file back over one that was changed by
    // its own operation.
    expect(record.genericProperties).not.toHaveProperty('image');
    expect(image).toEqual([ofImage, ...ids, { url: 'b.png' }, 'en', undefined]);
  },
);

// In the first row nl keeps B, because somebody chose there, while en and de follow the new C. In
// the second nobody is known to have chosen: nl has no answers yet and takes C, but de has its own
// answer text and keeps A.
test.each([
  ['a new question it is that of every language in which nobody has chosen', ['nl'], { en: 'C', nl: 'B', de: 'C' }],
  ['a stored one that of languages whose answers are still to be translated', undefined, { en: 'C', nl: 'C', de: 'A' }],
])('the right answer is chosen once: in %s', (_, lettersChosenIn, answerCorrect) => {
  const answers = { answerA: { en: 'Oak', de: 'Ulme' }, answerCorrect: { en: 'A', nl: 'B', de: 'A' } } as const;
  expect(withRightLetter({ ...answers, lettersChosenIn }, 'en', 'C').answerCorrect).toEqual(answerCorrect);
});
