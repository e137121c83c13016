import type { Position } from '#core/geometry.ts';
import type { PropertyCopy } from '#model/content/properties.ts';
import type { Texts } from '#model/content/texts.ts';
import type { TriggerCopy, TriggerSettings } from '#model/content/triggers.ts';
import type { Icon } from '#model/office/icons.ts';
import type { Group } from '#model/places/groups.ts';
import type { Message } from '#model/play/messages.ts';
import type { StepEntry } from '#model/play/progress.ts';
import type { Team } from '#model/play/teams.ts';
import type { Assignment } from '../assignments/open-assignments.ts';

// The game on which customers try their themes. Nobody plays it, and no server knows it.

const ids = { groupId: 'demoGroup', teamId: 'demoTeam' };
const gameTypeId = 'demoGameType';
const user = 'demoUser';
/** The demo game's day: 14 May 2020. */
const day = 1589414400;
const dated = { created: day * 1000, lastUpdated: day * 1000 };

/** The place of the demo team. */
export const demoPlace: Position = { lat: 51.92058211333842, lng: 4.480490684509278 };

/** A dark logo, and a light one. */
export const demoLogos = ['/images/logo-trovel.png', '/images/logo-trovel-inverted.png'];

/** The demo properties bring their pictures along. */
type DemoProperty = PropertyCopy & { genericProperties: { propertyDemoIcon: string } };

const property = (seq: number, propertyName: Texts, picture: string): DemoProperty => ({
  _id: `demoProperty${seq}`,
  gameTypeId,
  propertyName,
  propertyDescription: propertyName,
  propertyType: 'number',
  propertyAppliesTo: 'player',
  propertyDisplayUser: true,
  propertyShowHighscore: false,
  genericProperties: { propertyDefault: 0, propertyDemoIcon: `/preview/${picture}.svg` },
  seq,
  value: 0,
  version: 1,
  ...dated,
});

const getDemoProperties = (): DemoProperty[] => [
  property(0, { nl: 'Score', en: 'Score' }, 'medal'),
  property(1, { nl: 'Geld', en: 'Money' }, 'money'),
  property(2, { nl: 'Goud', en: 'Gold' }, 'gold'),
];

export const getDemoGroup = (): Group => ({
  _id: ids.groupId,
  groupName: 'demotheme',
  groupTeamCount: 1,
  groupGameDate: day,
  groupLanguages: ['nl'],
  groupIsTest: true,
  groupMakeTeamsMode: 'teams',
  groupGPX: { title: 'route.gpx', url: '/preview/route.gpx' },
  groupAccessCode: '',
  groupGameCode: '',
  ...dated,
  game: {
    _id: 'demoGame',
    gameTypeId,
    gameName: { nl: 'Demo App', en: 'Demo App' },
    gameDescription: { nl: 'Welkom bij deze demo app', en: 'Welcome at the demo app' },
    gameCenterLatLng: demoPlace,
    gameLanguages: ['nl'],
    gameTypeVersion: 61,
    user,
    ...dated,
    genericProperties: {
      gameTypeIconId: 'demoIcon',
      gameTypePlayerIconSize: 40,
      gameTypeAccountCreation: 'admin',
      gameTypeMessageMode: 'two-way',
      gameTypeTheme: 'demoTheme',
      gameTypeLanguages: ['nl', 'en'],
    },
    properties: getDemoProperties(),
    events: [],
    actions: [],
  },
});

const places: Record<string, { latlng: Position; settings?: TriggerSettings }> = {
  tree: { latlng: { lat: 51.92205, lng: 4.4779 } },
  bridge: {
    latlng: { lat: 51.92105, lng: 4.4823 },
    settings: { compassActive: true, compassTitle: { nl: 'Naar de brug', en: 'To the bridge', de: 'Zur Brücke' } },
  },
  pond: { latlng: { lat: 51.9192, lng: 4.4789 } },
};

const iconOf = (place: string) => `demoIcon-${place}`;

export const getDemoIcons = (): Icon[] =>
  Object.keys(places).map(place => ({ _id: iconOf(place), url: `/images/example/${place}.svg`, size: [48, 48] }));

const getDemoTriggers = (): TriggerCopy[] =>
  Object.entries(places).map(([place, { latlng, settings }]) => ({
    _id: `demoTrigger-${place}`,
    gameTypeId,
    eventType: 'latlng',
    eventName: {},
    eventRadius: 40,
    latlng,
    genericProperties: {
      eventActive: true,
      eventVisible: true,
      eventIconId: iconOf(place),
      eventIconSize: 40,
      ...settings,
    },
    version: 1,
    ...dated,
  }));

export const getDemoAssignment = (): Assignment => ({
  eventId: 'demoAssignment',
  step: 0,
  userAction: {
    _id: 'demoAction',
    status: 'new',
    timestamp: day,
    actionType: 'askopenquestion',
    question: {
      nl: 'In welk jaar werden de Deltawerken voltooid?',
      en: 'In what year were the Delta Works completed?',
    },
    manualCheck: true,
    manualCheckMode: 'default',
    retryAllowed: true,
    retryLimit: 'unlimited',
    timeoutLimit: 'unlimited',
    openDirect: false,
    image: { url: '/preview/barrier.svg' },
  },
});

/** The assignment that shows, and two that only count. */
const getDemoSteps = (): StepEntry[] =>
  ['', 'Second', 'Third'].map(suffix => {
    const assignment = getDemoAssignment();
    return { ...assignment, eventId: assignment.eventId + suffix };
  });

export const getDemoTeam = (): Team => ({
  _id: ids.teamId,
  groupId: ids.groupId,
  teamName: 'The Explorers',
  properties: getDemoProperties(),
  events: getDemoTriggers(),
  eventSteps: getDemoSteps(),
  stickySteps: [],
  placeableEvents: [],
  showHighscores: { visible: true },
  ...dated,
});

/** The messages of the demo team and its game leader, after 14:20 on 19 December 2016. */
export function getDemoMessages(goodbye: string): Message[] {
  const written: [seconds: number, message: string, more?: Pick<Message, 'sound'>][] = [
    [51, 'Lorem ipsum dolor sit amet.'],
    [69, 'Consectetur adipiscing elit. Sed do eiusmod.'],
    [84, 'Tempor incididunt ut labore et dolore magna aliqua. Ut enim ad minim veniam, quis nostrud exercitation.'],
    [112, 'Ullamco laboris nisi ut aliquip.'],
    [140, 'Duis aute irure dolor.'],
    [161, goodbye, { sound: { url: '/sounds/notification.mp3' } }],
  ];
  return written.map(([seconds, message, more], i) => {
    const isSent = i % 2 === 0;
    return {
      _id: `demoMessage${i}`,
      type: isSent ? 'TeamToHost' : 'HostToTeam',
      from: isSent ? ids : 'host',
      to: isSent ? 'host' : ids,
      message,
      createdAt: new Date(Date.UTC(2016, 11, 19, 14, 20, seconds)),
      readStatus: 'read',
      ...more,
    };
  });
}
