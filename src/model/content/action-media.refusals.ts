/*
 * Builds the refusal cases for the operations that change an action's media. A row names one
 * change at three levels and holds the arguments that follow the ids; the export turns it into
 * three entries keyed by operation name, with the call's arguments and the expected refusals.
 */
import type { Refusals } from '../testing/refusals.ts';
import { notAdmins, notOwners } from './action-operations.refusals.ts';

const picture = { url: 'a.png' };
const video = { videoType: 'embed', videoProvider: 'vimeo', videoId: '1' };
/**
 * An overlay of type 'geo' is whole without an arItemId, which isArOverlay demands for the type
 * 'image'.
 */
const overlay = { augmentationType: 'geo', augmentationUrl: 'a.png' };
const view = { vrType: 'equirectangular', vrUrl: 'a.png' };

/**
 * The names are spelled out because they can't be derived from one another: the last row ends in
 * removeMediaGroupGroupGameAction.
 */
const changes: [gameType: string, location: string, group: string, ...args: unknown[]][] = [
  ['updateGameTypeEventActionImage', 'updateGameActionImage', 'updateGroupGameActionImage', picture],
  ['addGameTypeEventActionImage', 'addGameActionImage', 'addGroupGameActionImage', picture],
  ['updateGameTypeEventActionSound', 'updateGameActionSound', 'updateGroupGameActionSound', { tts: 'Hello' }],
  ['updateGameTypeEventActionVideo', 'updateGameActionVideo', 'updateGroupGameActionVideo', video],
  ['updateGameTypeEventActionAR', 'updateGameActionAR', 'updateGroupGameActionAR', overlay],
  ['updateGameTypeEventActionVR', 'updateGameActionVR', 'updateGroupGameActionVR', view],
  ['removeGameTypeEventActionImage', 'removeGameActionImage', 'removeGroupGameActionImage'],
  ['removeGameTypeEventActionSound', 'removeGameActionSound', 'removeGroupGameActionSound'],
  ['removeGameTypeEventActionVideo', 'removeGameActionVideo', 'removeGroupGameActionVideo'],
  ['removeGameTypeEventActionAR', 'removeGameActionAR', 'removeGroupGameActionAR'],
  ['removeGameTypeEventActionVR', 'removeGameActionVR', 'removeGroupGameActionVR'],
  [
    'makeGameTypeEventActionMediaMultilingual',
    'makeGameActionMediaMultilingual',
    'makeGroupGameActionMediaMultilingual',
    ['en'],
  ],
  ['removeMediaFromGameTypeEventAction', 'removeMediaFromGameAction', 'removeMediaGroupGroupGameAction'],
];

/**
 * The first row yields updateGameActionImage with ['locationA', 'questionA', picture]. A name that
 * occurs twice would silently replace the earlier entry.
 */
export default Object.fromEntries(
  changes.flatMap(([gameType, location, group, ...args]) => [
    [gameType, { args: ['questionA', ...args], refused: notOwners }],
    [location, { args: ['locationA', 'questionA', ...args], refused: notAdmins(location) }],
    [group, { args: ['groupA', 'questionA', ...args], refused: notAdmins(group) }],
  ]),
) satisfies Refusals;
