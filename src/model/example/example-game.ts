/*
 * Describes a small three-language game as a table of chapters and turns it into the records that
 * a database stores. Each chapter is one trigger with the actions it sets off, written with short
 * helpers for points, messages and the opening or closing of other triggers. The building function
 * adds ids, dates and order numbers to them, all derived from a chapter's id and from positions in
 * the arrays. Chapters refer to each other by plain string ids, so a renamed chapter has to be
 * renamed wherever it is a target. Coordinates stay outside the triggers and are looked up by
 * trigger id when a game is placed on the map.
 */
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

const inAll = (en: string, nl: string, de: string): Texts => ({ en, nl, de });
/**
 * These have to match the keys that inAll fills: a language added only here would have no texts in
 * the game.
 */
const languages = ['en', 'nl', 'de'];

/** The names of the example's icons, each of which has its picture under this name. */
export const icons = ['shed', 'points', 'tree', 'pond', 'bridge'] as const;
/**
 * A union of the five names, thanks to "as const" above, so a place with a misspelt icon doesn't
 * compile.
 */
type IconName = (typeof icons)[number];
/**
 * For example "exampleIcontree". The icons are stored under this id and the settings refer to them
 * by it, so both sides have to use this function.
 */
export const iconId = (name: IconName) => `exampleIcon${name}`;

/**
 * The id of the only property. The actions that change points name it, and the property itself is
 * stored under it.
 */
const score = 'exampleScore';

/**
 * The middle of the map for the placed game. The three places lie within some 150 metres of it,
 * near enough to walk.
 */
export const centre: LatLng = { lat: 52.3574, lng: 4.8662 };

/**
 * The keys are the ids of the chapters of kind "latlng". The type accepts any string, so the
 * compiler doesn't notice a place that is missing here or has another name than its chapter.
 */
const places: Record<string, LatLng> = {
  exampleTree: { lat: 52.3578, lng: 4.8652 },
  examplePond: { lat: 52.3569, lng: 4.8645 },
  exampleBridge: { lat: 52.3565, lng: 4.8668 },
};
/**
 * Undefined for triggers that have no spot on the map, such as the timer or the buttons: the
 * caller asks for every trigger alike.
 */
export const placeOf = (triggerId: string): LatLng | undefined => places[triggerId];

/**
 * An action as a chapter writes it down, without id, date or order. The target is the id of
 * another chapter's trigger, or of its own when a place closes itself.
 */
interface PlannedAction {
  kind: ActionKind;
  settings?: ActionSettings;
  target?: string;
  property?: string;
}

/**
 * The sign goes into the operator and the value stays positive: points(-2) becomes "dif" with 2,
 * points(10) becomes "sum" with 10.
 */
const points = (value: number): PlannedAction => ({
  kind: 'changeproperty',
  property: score,
  settings: { operator: value < 0 ? 'dif' : 'sum', value: Math.abs(value) },
});
/** Opens a place or a button, or takes it away once it has done its part. */
const change =
  (kind: ActionKind, value: boolean) =>
  (target: string): PlannedAction => ({ kind, target, settings: { value } });
/**
 * Places and buttons are switched by different kinds of action, while a target is just a string.
 * Use this one and the next for chapters of kind "latlng", and the two after them for kind "user".
 */
const show = change('changelatlngactivevisible', true);
/**
 * A place closes itself with this only after its question, so a wrong answer leaves it open for
 * another try.
 */
const leave = change('changelatlngactivevisible', false);
/**
 * For buttons that start closed: knocking is offered at the bridge, ending the game inside the
 * shed.
 */
const offer = change('changeuserbuttonactivevisible', true);
/**
 * Takes away a button that would otherwise stay, such as the hint, which may be used many times
 * and makes no sense after the last riddle.
 */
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
/**
 * Both the answer and its details are made from this one constant, so that they can't drift apart
 * when the wording changes.
 */
const river = inAll('A river', 'Een rivier', 'Ein Fluss');

/**
 * A message of a single page that stays until the player continues. Where points or a timer go
 * with it, they stand before it in the chapter, so that they don't depend on the player tapping
 * the button.
 */
const tell = (title: Texts, message: Texts): PlannedAction => ({
  kind: 'sendassignmentmessage',
  settings: {
    openDirect: true,
    timeoutLimit: 'unlimited',
    continueText: inAll('Continue', 'Verder', 'Weiter'),
    pages: [{ page: 0, title, message, soundConfig: usualSound }],
  },
});

/**
 * One step of the story: what sets it off and what then happens. The position in the list of
 * chapters becomes the order number of its trigger.
 */
interface Chapter {
  /**
   * Becomes the trigger's id and the beginning of its actions' ids. It shouldn't end in a digit:
   * action 10 of "exampleTree" and action 0 of an "exampleTree1" would both be "exampleTree10".
   */
  id: string;
  kind: TriggerKind;
  name: Texts;
  /**
   * Where this is missing, the trigger gets no such field at all, rather than an undefined one.
   */
  description?: Texts;
  /**
   * A chapter without settings, like the welcome, gets an empty object.
   */
  settings?: TriggerSettings;
  /**
   * The order counts: a question comes first, and the points and the next place that depend on its
   * answer follow.
   */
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
/**
 * The icon is a name from a font here and not one of the example's own pictures, hence a plain
 * string. The hint spreads these settings and then sets eventMultiUse to true, which works only in
 * that order.
 */
const button = (icon: string, isOpen: boolean): TriggerSettings => ({
  eventActive: isOpen,
  eventVisible: isOpen,
  eventFaIcon: icon,
  eventMultiUse: false,
});

/**
 * Only the tree and the hint are open at the start. The tree opens the pond, the pond the bridge,
 * and the bridge starts the kettle and offers the knock. The code on the door and the knock both
 * fire "exampleInside", which is for one use, so its 20 points can't be had by both ways. It stops
 * the kettle before anything else, as that would cost 5 points, and opens the button that ends the
 * game. Without hints and in time a team gets 10 + 10 + 5 + 20 = 45 points.
 */
const chapters: Chapter[] = [
  {
    id: 'exampleWelcome',
    kind: 'login',
    name: inAll('Welcome', 'Welkom', 'Willkommen'),
    planned: [
      tell(
        inAll('Welcome to the park', 'Welkom in het park', 'Willkommen im Park'),
        inAll(
          'The old gardener has locked his shed and hidden the answer in three riddles. Walk to the tree on your map. Not in the park? Drag your dot on the map, or tap a place and use its button.',
          'De oude tuinman heeft zijn schuur op slot gedaan en het antwoord in drie raadsels verstopt. Loop naar de boom op je kaart. Niet in het park? Sleep je stip over de kaart, of tik op een plek en gebruik de knop.',
          'Der alte Gärtner hat seinen Schuppen abgeschlossen und die Antwort in drei Rätseln versteckt. Geh zum Baum auf deiner Karte. Nicht im Park? Zieh deinen Punkt über die Karte, oder tippe auf einen Ort und nimm seinen Knopf.',
        ),
      ),
    ],
  },
  {
    id: 'exampleTree',
    kind: 'latlng',
    name: inAll('The old tree', 'De oude boom', 'Der alte Baum'),
    description: inAll(
      'The gardener carved a question here.',
      'De tuinman kerfde hier een vraag.',
      'Hier hat der Gärtner eine Frage eingeritzt.',
    ),
    settings: place('tree', true),
    planned: [
      {
        kind: 'askmcquestion',
        settings: {
          title: inAll('The old tree', 'De oude boom', 'Der alte Baum'),
          question: inAll(
            'Which of these never grew in a garden?',
            'Wat hiervan groeide nog nooit in een tuin?',
            'Was davon ist noch nie in einem Garten gewachsen?',
          ),
          answerA: inAll('An oak', 'Een eik', 'Eine Eiche'),
          answerB: inAll('A tulip', 'Een tulp', 'Eine Tulpe'),
          answerC: inAll('A robin', 'Een roodborstje', 'Ein Rotkehlchen'),
          answerD: inAll('A fern', 'Een varen', 'Ein Farn'),
          answerCorrect: { en: 'C', nl: 'C', de: 'C' },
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
    name: inAll('The pond', 'De vijver', 'Der Teich'),
    description: inAll(
      'Something ripples under the lilies.',
      'Er rimpelt iets onder de lelies.',
      'Unter den Seerosen kräuselt sich etwas.',
    ),
    settings: place('pond', false),
    planned: [
      {
        kind: 'askopenquestion',
        settings: {
          title: inAll('The pond', 'De vijver', 'Der Teich'),
          question: inAll(
            'I have a bed but never sleep, and a mouth but never speak. What am I?',
            'Ik heb een bedding maar slaap nooit, en een mond maar spreek nooit. Wat ben ik?',
            'Ich habe ein Bett und schlafe nie, ich habe einen Lauf und keine Beine. Was bin ich?',
          ),
          answer: river,
          answerDetails: detailsOf(river),
          altAnswer: inAll('River', 'Rivier', 'Fluss'),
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
    name: inAll('The bridge', 'De brug', 'Die Brücke'),
    description: inAll(
      'From here you can see the shed.',
      'Vanaf hier zie je de schuur.',
      'Von hier aus siehst du den Schuppen.',
    ),
    settings: place('bridge', false),
    planned: [
      points(5),
      leave('exampleBridge'),
      { kind: 'starttimer', target: 'exampleKettle' },
      tell(
        inAll('Hurry!', 'Schiet op!', 'Beeilt euch!'),
        inAll(
          'The gardener has put the kettle on: you have two minutes. Scan the code on his door. At a desk, knock with the new button instead.',
          'De tuinman heeft water opgezet: jullie hebben twee minuten. Scan de code op zijn deur. Zit je achter een bureau? Klop dan aan met de nieuwe knop.',
          'Der Gärtner hat Wasser aufgesetzt: Ihr habt zwei Minuten. Scannt den Code an seiner Tür. Am Schreibtisch klopft ihr stattdessen mit dem neuen Knopf an.',
        ),
      ),
      offer('exampleKnock'),
    ],
  },
  {
    id: 'exampleDoor',
    kind: 'qrcode',
    name: inAll('The shed door', 'De deur van de schuur', 'Die Tür des Schuppens'),
    settings: { eventMultiUse: false, eventCustomQRId: 'GARDENER' },
    planned: [{ kind: 'fireblank', target: 'exampleInside', settings: { appliesTo: 'self' } }],
  },
  {
    id: 'exampleKnock',
    kind: 'user',
    name: inAll('Knock on the door', 'Klop op de deur', 'An die Tür klopfen'),
    description: inAll('The gardener is at home.', 'De tuinman is thuis.', 'Der Gärtner ist zu Hause.'),
    settings: button('hand-fist', false),
    planned: [{ kind: 'fireblank', target: 'exampleInside', settings: { appliesTo: 'self' } }],
  },
  {
    id: 'exampleHint',
    kind: 'user',
    name: inAll('Ask for a hint', 'Vraag om een hint', 'Um einen Tipp bitten'),
    description: inAll('It costs two points.', 'Dat kost twee punten.', 'Das kostet zwei Punkte.'),
    settings: { ...button('lightbulb', true), eventMultiUse: true },
    planned: [
      points(-2),
      tell(
        inAll('A hint', 'Een hint', 'Ein Tipp'),
        inAll(
          'One sings, one flows, and one keeps your feet dry.',
          'De een zingt, de ander stroomt, en de derde houdt je voeten droog.',
          'Eins singt, eins fließt, und eins hält eure Füße trocken.',
        ),
      ),
    ],
  },
  {
    id: 'exampleKettle',
    kind: 'timer',
    name: inAll('The kettle', 'De ketel', 'Der Kessel'),
    settings: { eventVisible: true, eventTimerTimeout: 2, eventTimerUnits: 'minutes', eventMultiUse: false },
    planned: [
      points(-5),
      tell(
        inAll('The kettle sings', 'De ketel fluit', 'Der Kessel pfeift'),
        inAll('Five points boiled away.', 'Vijf punten zijn verdampt.', 'Fünf Punkte sind verdampft.'),
      ),
    ],
  },
  {
    id: 'exampleInside',
    kind: 'blank',
    name: inAll('Inside the shed', 'In de schuur', 'Im Schuppen'),
    settings: { eventMultiUse: false },
    planned: [
      { kind: 'stoptimer', target: 'exampleKettle' },
      points(20),
      { kind: 'changeshowhighscores', settings: { visible: true } },
      withdraw('exampleKnock'),
      withdraw('exampleHint'),
      offer('exampleFinish'),
      tell(
        inAll('The answer', 'Het antwoord', 'Die Antwort'),
        inAll(
          'The gardener pours you a cup of tea. "There was never a secret," he says. "I just like company." End the game whenever you are ready.',
          'De tuinman schenkt je een kop thee in. "Er was nooit een geheim", zegt hij. "Ik houd gewoon van gezelschap." Sluit het spel af wanneer je klaar bent.',
          'Der Gärtner schenkt euch eine Tasse Tee ein. „Ein Geheimnis gab es nie“, sagt er. „Ich mag nur Gesellschaft.“ Beendet das Spiel, wann ihr wollt.',
        ),
      ),
    ],
  },
  {
    id: 'exampleFinish',
    kind: 'user',
    name: inAll('End the game', 'Sluit het spel af', 'Das Spiel beenden'),
    description: inAll(
      'Your points count as they are now.',
      'Je punten tellen zoals ze nu zijn.',
      'Eure Punkte zählen, wie sie jetzt sind.',
    ),
    settings: button('flag-checkered', false),
    planned: [
      { kind: 'stopgame', settings: { appliesTo: 'team', endGameMode: 'inactive', stopTimers: true } },
      withdraw('exampleFinish'),
      tell(
        inAll('Thank you for playing!', 'Bedankt voor het spelen!', 'Danke fürs Mitspielen!'),
        inAll(
          'The medal on your map shows your place.',
          'De medaille op je kaart toont je plaats.',
          'Die Medaille auf eurer Karte zeigt euren Platz.',
        ),
      ),
    ],
  },
];

/** The game type with its elements, as they stand in the database of the customer who owns it. */
export function exampleGame(user: string, now: number) {
  // A fixed id: a second example in the same collection would clash with the first.
  const gameTypeId = 'exampleGame';
  const dated = { created: now, lastUpdated: now, version: 1 };
  // What properties, triggers and actions have in common. The game type takes only the dates,
  // since its own id is what the others point to.
  const element = { ...dated, gameTypeId };
  // The owner is stored here alone; the elements belong to the user through the game type.
  const gameType: GameType = {
    ...dated,
    _id: gameTypeId,
    gameTypeName: inAll('The Park Riddle', 'Het parkraadsel', 'Das Parkrätsel'),
    gameTypeDescription: inAll(
      'Three riddles on the way to a cup of tea.',
      'Drie raadsels op weg naar een kop thee.',
      'Drei Rätsel auf dem Weg zu einer Tasse Tee.',
    ),
    genericProperties: {
      gameTypeLanguages: languages,
      gameTypeMessageMode: 'two-way',
      gameTypeSwitchInbox: true,
      gameTypeIconId: iconId('shed'),
    },
    user,
  };
  // Teams get their properties in a list, and the test reads the score as the first of it. Another
  // property had better come after this one.
  const properties: Property[] = [
    {
      ...element,
      _id: score,
      propertyName: inAll('Points', 'Punten', 'Punkte'),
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
  // The place of a chapter gives the number: the welcome has 0, the tree 1. A chapter's settings
  // are passed on as the same object and not copied, so whoever changes a trigger's
  // genericProperties in place changes them for the next call too.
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
  // Numbers start at 0 again in each chapter: the tree has "exampleTree0" to "exampleTree3", its
  // question, points, closing and the opening of the pond. Each chapter goes through "linked" by
  // itself, before the lists are joined, so that no chain runs from one trigger's actions into
  // those of the next. Until then every action has an empty default successor. A target or a
  // property is written only where the plan names one.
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
  // All four come from one call, so that their ids and dates agree. The caller inserts them and
  // makes the playable game from the same objects.
  return { gameType, properties, triggers, actions };
}
