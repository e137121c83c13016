import type { ActionSettings } from '#model/content/actions.ts';
import type { Chain } from '#model/play/engine/test-game.ts';

/** A game with something of everything, and the result of each way through it, calculated by hand. */

const gain = (value: number, property = 'points'): [kind: 'changeproperty', ActionSettings, target: string] => [
  'changeproperty',
  { operator: 'sum', value },
  property,
];
const quizGain = (value: number) => ({ quizModePropertiesWithValues: { points: { operator: 'sum', value } } }) as const;
const failing = { errorMessageSetting: 'blank', errorEventId: 'comfort' } as const;

export const paperGame: Record<string, Chain> = {
  gate: { actions: [gain(10), ['starttimer', {}, 'bomb'], ['starttimer', {}, 'race']] },
  bomb: {
    kind: 'timer',
    settings: { eventTimerTimeout: 2, eventTimerUnits: 'seconds' },
    actions: [gain(-5), gain(1, 'shared')],
  },
  race: { kind: 'timer', settings: { eventTimerTimeout: 30, eventTimerUnits: 'minutes' }, actions: [gain(-100)] },
  mill: {
    actions: [
      ['askmcquestion', { answerCorrect: { en: 'B' }, retryAllowed: true, retryLimit: 2, ...failing }],
      gain(20),
    ],
  },
  comfort: { kind: 'blank', settings: { eventMultiUse: true }, actions: [gain(1), gain(1, 'comforts')] },
  well: {
    kind: 'qrcode',
    actions: [
      [
        'askopenquestion',
        {
          answer: { en: 'A river' },
          looseMatching: true,
          retryAllowed: true,
          retryTimeout: 1,
          timeoutLimit: 1,
          ...failing,
        },
      ],
      gain(15),
      ['pausetimer', {}, 'race'],
    ],
  },
  view: {
    actions: [
      [
        'askphoto',
        {
          manualCheck: true,
          manualCheckMode: 'propertyAward',
          propertyAwardProperty: 'points',
          propertyAwardRange: { min: 1, max: 10 },
        },
      ],
      gain(3),
    ],
  },
  quiz: {
    settings: { eventQuizMode: true },
    actions: [
      ['askmcquestion', { answerCorrect: { en: 'C' }, ...quizGain(4) }],
      ['askopenquestion', { manualCheck: true, ...quizGain(6) }],
      ['askopenquestion', { answer: { en: 'yes' }, ...quizGain(8) }],
    ],
  },
  thief: { kind: 'user', actions: [['takeproperty', { operator: 'dif', value: 2, swap: true }, 'points']] },
  finish: { kind: 'user', actions: [['stopgame', { endGameMode: 'inactive', stopTimers: true }]] },
};

const ways = {
  mill: [
    { answers: ['B'], points: 20, left: 'done' },
    { answers: ['A', 'B'], points: 20, left: 'done' },
    { answers: ['A', 'C', 'B'], points: 20, left: 'done' },
    { answers: ['A', 'C', 'D'], points: 1, left: 'mill0 retry-blocked', comforts: 1 },
  ],
  /** The answers at the well. A team without one opens the question and lets its time run out. */
  well: [
    { answers: ['a river'], points: 15, left: 'done', race: 'race0 PAUSED' },
    { answers: ['the sea', 'A RIVR!'], points: 15, left: 'done', race: 'race0 PAUSED' },
    { answers: [], points: 1, left: 'well0 expired', race: 'race0 STOPPED', comforts: 1 },
  ],
  view: [
    { verdict: { approved: true, propertyAwardValue: 7 }, points: 10, left: 'done' },
    { verdict: { approved: false }, points: 0, left: 'view0 declined' },
    // The award is higher than the author allows: the team gets the highest one.
    { verdict: { approved: true, propertyAwardValue: 11 }, points: 13, left: 'done' },
  ],
  quiz: [
    { answers: ['C', 'good', 'yes'], points: 18, reviews: [] },
    { answers: ['C', 'bad', 'no'], points: 4, reviews: ['declined'] },
    { answers: ['A', 'good', 'yes'], points: 14, reviews: [] },
  ],
} as const;

export interface Plan {
  mill: (typeof ways.mill)[number];
  well: (typeof ways.well)[number];
  view: (typeof ways.view)[number];
  quiz: (typeof ways.quiz)[number];
  /** The team takes points from the next one. */
  robs: boolean;
}

const pick = <T>(list: readonly T[], place: number): T => list[place % list.length] as T;

/** The way of a team. Each one is gone by some, and together with many others. */
export const planOf = (team: number): Plan => ({
  mill: pick(ways.mill, team),
  well: pick(ways.well, Math.floor(team / 4)),
  view: pick(ways.view, team),
  quiz: pick(ways.quiz, Math.floor(team / 3)),
  robs: team % 3 === 1,
});

/** The values of a team at the end. */
export function onPaper(team: number, { mill, well, view, quiz, robs }: Plan) {
  const isRobbed = team % 3 === 2;
  const comforts = ('comforts' in mill ? 1 : 0) + ('comforts' in well ? 1 : 0);
  return {
    points: 10 - 5 + mill.points + well.points + view.points + quiz.points + (robs ? 2 : 0) - (isRobbed ? 2 : 0),
    comforts,
    // There is one answer for each attempt, and one for the photo.
    answers: mill.answers.length + well.answers.length + quiz.answers.length + 1,
    reviews: quiz.reviews,
    steps: {
      gate: 'done',
      bomb: 'done ENDED',
      race: well.race,
      mill: mill.left,
      ...(comforts && { comfort: 'done' }),
      well: well.left,
      view: view.left,
      quiz: 'done',
      ...(robs && { thief: 'done' }),
      finish: 'done',
    },
  };
}
