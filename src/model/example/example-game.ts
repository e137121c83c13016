import type { Action, ActionKind, ActionSettings } from '../content/actions.ts';
import { detailsOf } from '../content/answer-details.ts';
import type { GameType } from '../content/game-types.ts';
import { linked } from '../content/linked-order.ts';
import { usualSound } from '../content/media.ts';
import type { Property } from '../content/properties.ts';
import type { Texts } from '../content/texts.ts';
import type { LatLng, Trigger, TriggerKind, TriggerSettings } from '../content/triggers.ts';

/**
 * "The Park Riddle": a small game for those who want to see what there is before they make their own. It can be walked
 * in a park, or played at a desk by the buttons of its places.
 */

const both = (en: string, nl: string): Texts => ({ en, nl });
const languages = ['en', 'nl'];

/** The names of the example's icons, each of which has its picture under this name. */
export const icons = ['shed', 'points', 'tree', 'pond', 'bridge'] as const;
type IconName = (typeof icons)[number];
export const iconId = (name: IconName) => `exampleIcon${name}`;

const score = 'exampleScore';

export const centre: LatLng = { lat: 52.3574, lng: 4.8662 };

const places: Record<string, LatLng> = {
  exampleTree: { lat: 52.3578, lng: 4.8652 },
  examplePond: { lat: 52.3569, lng: 4.8645 },
  exampleBridge: { lat: 52.3565, lng: 4.8668 },
};
export const placeOf = (triggerId: string): LatLng | undefined => places[triggerId];

interface PlannedAction {
  kind: ActionKind;
  settings?: ActionSettings;
  target?: string;
  property?: string;
}

const points = (value: number): PlannedAction => ({
  kind: 'changeproperty',
  property: score,
  settings: { operator: value < 0 ? 'dif' : 'sum', value: Math.abs(value) },
});
/** Opens a place or a button, or takes it away once it has done its part. */
const change =
  (kind: ActionKind, value: boolean) =>
  (target: string): PlannedAction => ({ kind, target, settings: { value } });
const show = change('changelatlngactivevisible', true);
const leave = change('changelatlngactivevisible', false);
const offer = change('changeuserbuttonactivevisible', true);
const withdraw = change('changeuserbuttonactivevisible', false);
/** The settings that the form of a question stores beside its texts: without them, the first save would change more. */
const asked: ActionSettings = {
  openDirect: true,
  soundConfig: usualSound,
  timeoutLimit: 'unlimited',
  retryAllowed: true,
  retryLimit: 'unlimited',
  retryTimeout: 'none',
  errorMessageSetting: 'default',
};
const river = both('A river', 'Een rivier');

const tell = (title: Texts, message: Texts): PlannedAction => ({
  kind: 'sendassignmentmessage',
  settings: {
    openDirect: true,
    timeoutLimit: 'unlimited',
    continueText: both('Continue', 'Verder'),
    pages: [{ page: 0, title, message, soundConfig: usualSound }],
  },
});

interface Chapter {
  id: string;
  kind: TriggerKind;
  name: Texts;
  description?: Texts;
  settings?: TriggerSettings;
  planned: PlannedAction[];
}

/** A place on the map that opens once, by walking there or by the button of its pop-up. */
const place = (icon: IconName, isOpen: boolean): TriggerSettings => ({
  eventActive: isOpen,
  eventVisible: isOpen,
  eventIconId: iconId(icon),
  eventIconSize: 40,
  eventPlacement: 'manual',
  eventAnnotationVisible: true,
  eventManualTriggerAllowed: true,
  eventMultiUse: false,
});
const button = (icon: string, isOpen: boolean): TriggerSettings => ({
  eventActive: isOpen,
  eventVisible: isOpen,
  eventFaIcon: icon,
  eventMultiUse: false,
});

const chapters: Chapter[] = [
  {
    id: 'exampleWelcome',
    kind: 'login',
    name: both('Welcome', 'Welkom'),
    planned: [
      tell(
        both('Welcome to the park', 'Welkom in het park'),
        both(
          'The old gardener has locked his shed and hidden the answer in three riddles. Walk to the tree on your map. Not in the park? Drag your dot on the map, or tap a place and use its button.',
          'De oude tuinman heeft zijn schuur op slot gedaan en het antwoord in drie raadsels verstopt. Loop naar de boom op je kaart. Niet in het park? Sleep je stip over de kaart, of tik op een plek en gebruik de knop.',
        ),
      ),
    ],
  },
  {
    id: 'exampleTree',
    kind: 'latlng',
    name: both('The old tree', 'De oude boom'),
    description: both('The gardener carved a question here.', 'De tuinman kerfde hier een vraag.'),
    settings: place('tree', true),
    planned: [
      {
        kind: 'askmcquestion',
        settings: {
          title: both('The old tree', 'De oude boom'),
          question: both('Which of these never grew in a garden?', 'Wat hiervan groeide nog nooit in een tuin?'),
          answerA: both('An oak', 'Een eik'),
          answerB: both('A tulip', 'Een tulp'),
          answerC: both('A robin', 'Een roodborstje'),
          answerD: both('A fern', 'Een varen'),
          answerCorrect: { en: 'C', nl: 'C' },
          ...asked,
        },
      },
      points(10),
      leave('exampleTree'),
      show('examplePond'),
    ],
  },
  {
    id: 'examplePond',
    kind: 'latlng',
    name: both('The pond', 'De vijver'),
    description: both('Something ripples under the lilies.', 'Er rimpelt iets onder de lelies.'),
    settings: place('pond', false),
    planned: [
      {
        kind: 'askopenquestion',
        settings: {
          title: both('The pond', 'De vijver'),
          question: both(
            'I have a bed but never sleep, and a mouth but never speak. What am I?',
            'Ik heb een bedding maar slaap nooit, en een mond maar spreek nooit. Wat ben ik?',
          ),
          answer: river,
          answerDetails: detailsOf(river),
          altAnswer: both('River', 'Rivier'),
          looseMatching: true,
          ...asked,
        },
      },
      points(10),
      leave('examplePond'),
      show('exampleBridge'),
    ],
  },
  {
    id: 'exampleBridge',
    kind: 'latlng',
    name: both('The bridge', 'De brug'),
    description: both('From here you can see the shed.', 'Vanaf hier zie je de schuur.'),
    settings: place('bridge', false),
    planned: [
      points(5),
      leave('exampleBridge'),
      { kind: 'starttimer', target: 'exampleKettle' },
      tell(
        both('Hurry!', 'Schiet op!'),
        both(
          'The gardener has put the kettle on: you have two minutes. Scan the code on his door. At a desk, knock with the new button instead.',
          'De tuinman heeft water opgezet: jullie hebben twee minuten. Scan de code op zijn deur. Zit je achter een bureau? Klop dan aan met de nieuwe knop.',
        ),
      ),
      offer('exampleKnock'),
    ],
  },
  {
    id: 'exampleDoor',
    kind: 'qrcode',
    name: both('The shed door', 'De deur van de schuur'),
    settings: { eventMultiUse: false, eventCustomQRId: 'GARDENER' },
    planned: [{ kind: 'fireblank', target: 'exampleInside', settings: { appliesTo: 'self' } }],
  },
  {
    id: 'exampleKnock',
    kind: 'user',
    name: both('Knock on the door', 'Klop op de deur'),
    description: both('The gardener is at home.', 'De tuinman is thuis.'),
    settings: button('hand-fist', false),
    planned: [{ kind: 'fireblank', target: 'exampleInside', settings: { appliesTo: 'self' } }],
  },
  {
    id: 'exampleHint',
    kind: 'user',
    name: both('Ask for a hint', 'Vraag om een hint'),
    description: both('It costs two points.', 'Dat kost twee punten.'),
    settings: { ...button('lightbulb', true), eventMultiUse: true },
    planned: [
      points(-2),
      tell(
        both('A hint', 'Een hint'),
        both(
          'One sings, one flows, and one keeps your feet dry.',
          'De een zingt, de ander stroomt, en de derde houdt je voeten droog.',
        ),
      ),
    ],
  },
  {
    id: 'exampleKettle',
    kind: 'timer',
    name: both('The kettle', 'De ketel'),
    settings: { eventVisible: true, eventTimerTimeout: 2, eventTimerUnits: 'minutes', eventMultiUse: false },
    planned: [
      points(-5),
      tell(both('The kettle sings', 'De ketel fluit'), both('Five points boiled away.', 'Vijf punten zijn verdampt.')),
    ],
  },
  {
    id: 'exampleInside',
    kind: 'blank',
    name: both('Inside the shed', 'In de schuur'),
    settings: { eventMultiUse: false },
    planned: [
      { kind: 'stoptimer', target: 'exampleKettle' },
      points(20),
      { kind: 'changeshowhighscores', settings: { visible: true } },
      withdraw('exampleKnock'),
      withdraw('exampleHint'),
      offer('exampleFinish'),
      tell(
        both('The answer', 'Het antwoord'),
        both(
          'The gardener pours you a cup of tea. "There was never a secret," he says. "I just like company." End the game whenever you are ready.',
          'De tuinman schenkt je een kop thee in. "Er was nooit een geheim", zegt hij. "Ik houd gewoon van gezelschap." Sluit het spel af wanneer je klaar bent.',
        ),
      ),
    ],
  },
  {
    id: 'exampleFinish',
    kind: 'user',
    name: both('End the game', 'Sluit het spel af'),
    description: both('Your points count as they are now.', 'Je punten tellen zoals ze nu zijn.'),
    settings: button('flag-checkered', false),
    planned: [
      { kind: 'stopgame', settings: { appliesTo: 'team', endGameMode: 'inactive', stopTimers: true } },
      withdraw('exampleFinish'),
      tell(
        both('Thank you for playing!', 'Bedankt voor het spelen!'),
        both('The medal on your map shows your place.', 'De medaille op je kaart toont je plaats.'),
      ),
    ],
  },
];

/** The game type with its elements, as they stand in the database of the customer who owns it. */
export function exampleGame(user: string, now: number) {
  const gameTypeId = 'exampleGame';
  const dated = { created: now, lastUpdated: now, version: 1 };
  const element = { ...dated, gameTypeId };
  const gameType: GameType = {
    ...dated,
    _id: gameTypeId,
    gameTypeName: both('The Park Riddle', 'Het parkraadsel'),
    gameTypeDescription: both('Three riddles on the way to a cup of tea.', 'Drie raadsels op weg naar een kop thee.'),
    genericProperties: {
      gameTypeLanguages: languages,
      gameTypeMessageMode: 'two-way',
      gameTypeSwitchInbox: true,
      gameTypeIconId: iconId('shed'),
    },
    user,
  };
  const properties: Property[] = [
    {
      ...element,
      _id: score,
      propertyName: both('Points', 'Punten'),
      propertyType: 'number',
      propertyAppliesTo: 'player',
      propertyDisplayUser: true,
      propertyShowHighscore: true,
      // The map shows the finds anyway.
      propertyAlert: false,
      genericProperties: { propertyDefault: 0, propertyIconId: iconId('points') },
      seq: 0,
    },
  ];
  const triggers = chapters.map(
    ({ id, kind, name, description, settings = {} }, seq): Trigger => ({
      ...element,
      _id: id,
      eventType: kind,
      eventName: name,
      ...(description && { eventDescription: description }),
      genericProperties: settings,
      seq,
    }),
  );
  const actions = chapters.flatMap(({ id, planned }) =>
    linked(
      planned.map(
        ({ kind, settings = {}, target, property }, seq): Action => ({
          ...element,
          _id: `${id}${seq}`,
          gameTypeEventId: id,
          actionType: kind,
          ...(target && { targetEventId: target }),
          ...(property && { property, propertyType: 'number' }),
          genericProperties: settings,
          seq,
          nextActions: { default: null },
        }),
      ),
    ),
  );
  return { gameType, properties, triggers, actions };
}
