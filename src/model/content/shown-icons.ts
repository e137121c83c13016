import type { GameTypeSettings } from './game-types.ts';
import type { Elements } from './in-use.ts';

/** The ids of the icons that a game shows: its own, and those of its properties, triggers and teams. */
export const shownIcons = (
  { gameTypeIconId, gameTypePlayerIconId }: GameTypeSettings,
  { properties, triggers, actions }: Elements,
): string[] =>
  [
    gameTypeIconId,
    gameTypePlayerIconId,
    ...properties.map(({ genericProperties }) => genericProperties.propertyIconId),
    ...triggers.map(({ genericProperties }) => genericProperties.eventIconId),
    ...actions.map(({ genericProperties }) => genericProperties.changeTeamIconId),
  ].filter(id => typeof id === 'string');
