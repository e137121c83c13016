import { i18n } from '#core/i18n/i18n.ts';
import type { ActionKind } from '#model/content/actions.ts';
import type { GameType } from '#model/content/game-types.ts';
import { featureFlag } from '#ui/rights.ts';
import { captionOfKind } from './action-summary.ts';

type Group = 'properties' | 'questions' | 'messages' | 'triggers' | 'gps' | 'map' | 'game';

/** The group in which an author finds each kind. Lists show groups and kinds in this order. */
const groupOf: Record<ActionKind, Group> = {
  changeproperty: 'properties',
  checkproperty: 'properties',
  takeproperty: 'properties',

  askmcquestion: 'questions',
  askopenquestion: 'questions',
  choicepicker: 'questions',
  askphoto: 'questions',
  askvideo: 'questions',

  sendassignmentmessage: 'messages',
  sendmessage: 'messages',
  sendchatmessage: 'messages',

  fireblank: 'triggers',
  starttimer: 'triggers',
  pausetimer: 'triggers',
  stoptimer: 'triggers',
  changeuserbuttonactivevisible: 'triggers',
  changeuserbuttonvisible: 'triggers',
  changeuserbuttonactive: 'triggers',

  changelatlngactivevisible: 'gps',
  changelatlngvisible: 'gps',
  changelatlngactive: 'gps',
  changelatlngcompass: 'gps',
  placeuserlatlng: 'gps',
  changeallvisibleinactive: 'gps',

  changemapoverlay: 'map',
  changemapgpx: 'map',
  changeothersvisible: 'map',
  changeteamvisible: 'map',
  changeteamicon: 'map',
  changeshowhighscores: 'map',

  stopgame: 'game',
  callwebhook: 'game',
};

const kinds = Object.keys(groupOf) as ActionKind[];

/** The kinds that mean nothing where a game has no map of the world. */
const needsWorld = (kind: ActionKind) => groupOf[kind] === 'gps' || ofWorldMap.includes(kind);
const ofWorldMap: readonly ActionKind[] = [
  'changemapgpx',
  'changeothersvisible',
  'changeteamvisible',
  'changeteamicon',
];

/** The kinds that a new action can have, in groups for a list to choose from. */
export function offeredKinds(gameType: GameType | undefined) {
  const otherMessage = featureFlag('pagedMessage') ? 'sendmessage' : 'sendassignmentmessage';
  const isOffered = (kind: ActionKind) =>
    kind !== otherMessage && !(gameType?.genericProperties.gameTypeNoGps && needsWorld(kind));
  const offered = kinds.filter(isOffered);
  return [...new Set(offered.map(kind => groupOf[kind]))].map(group => ({
    group: i18n.__(`admin_gametype_actions_group_${group}`),
    items: offered.filter(kind => groupOf[kind] === group).map(value => ({ value, label: captionOfKind(value) })),
  }));
}
