import { byPlace } from '#model/content/by-place.ts';
import type { PropertyCopy } from '#model/content/properties.ts';
import type { Group } from '#model/places/groups.ts';
import type { Team } from '#model/play/teams.ts';

const inOrder = (properties: readonly PropertyCopy[]) =>
  properties.filter(({ propertyDisplayUser }) => propertyDisplayUser).sort(byPlace);

/** The properties that a team sees: those of the whole game, then its own. */
export const shownProperties = (
  { game }: Pick<Group, 'game'>,
  { properties }: Pick<Team, 'properties'>,
): readonly PropertyCopy[] => [
  ...inOrder(game.properties.filter(({ propertyAppliesTo }) => propertyAppliesTo === 'game')),
  ...inOrder(properties),
];

/** How many bubbles the column over the map has room for, in a window of this height in pixels. */
export const bubblesThatFit = (windowHeight: number): number => Math.max(0, Math.floor((windowHeight - 280) / 48));
