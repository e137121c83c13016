import { i18n } from '#core/i18n/i18n.ts';
import type { ActionKind } from '#model/content/actions.ts';
import type { GameType } from '#model/content/game-types.ts';
import { featureFlag } from '#ui/rights.ts';
import { captionOfKind } from './action-summary.ts';

/** The kinds as an author chooses from them. */
const groups = {
  properties: ['changeproperty', 'checkproperty', 'takeproperty'],
  questions: ['askmcquestion', 'askopenquestion', 'choicepicker', 'askphoto', 'askvideo'],
  messages: ['sendassignmentmessage', 'sendmessage', 'sendchatmessage'],
  triggers: [
    'fireblank',
    'starttimer',
    'pausetimer',
    'stoptimer',
    'changeuserbuttonactivevisible',
    'changeuserbuttonvisible',
    'changeuserbuttonactive',
  ],
  gps: [
    'changelatlngactivevisible',
    'changelatlngvisible',
    'changelatlngactive',
    'changelatlngcompass',
    'placeuserlatlng',
    'changeallvisibleinactive',
  ],
  map: [
    'changemapoverlay',
    'changemapgpx',
    'changeothersvisible',
    'changeteamvisible',
    'changeteamicon',
    'changeshowhighscores',
  ],
  game: ['stopgame', 'callwebhook'],
} as const satisfies Record<string, readonly ActionKind[]>;

type Group = keyof typeof groups;

/** Nobody sees them where a game has no map of the world. */
const ofMap: readonly ActionKind[] = [
  ...groups.gps,
  'changemapgpx',
  'changeothersvisible',
  'changeteamvisible',
  'changeteamicon',
];

/** The kinds that a new action can have, in groups for a list to choose from. */
export function offeredKinds(gameType: GameType | undefined) {
  const otherMessage = featureFlag('pagedMessage') ? 'sendmessage' : 'sendassignmentmessage';
  const isOffered = (kind: ActionKind) =>
    kind !== otherMessage && !(gameType?.genericProperties.gameTypeNoGps && ofMap.includes(kind));
  return Object.entries(groups)
    .map(([group, kinds]) => ({
      group: i18n.__(`admin_gametype_actions_group_${group as Group}`),
      items: kinds.filter(isOffered).map(value => ({ value, label: captionOfKind(value) })),
    }))
    .filter(({ items }) => items.length);
}
