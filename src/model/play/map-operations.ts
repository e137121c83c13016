import { z } from 'zod';
import { anyNumber, flag, id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { holdTeam } from '../access.ts';
import { type Team, Teams } from './teams.ts';

// What players and game leaders do on the map.

const latitude = z.number().min(-90).max(90);
const longitude = z.number().min(-180).max(180);
const point = z.object({ lat: latitude, lng: longitude });

/** A position as phones report it. */
const position = z.object({
  coords: z.object({
    latitude,
    longitude,
    accuracy: anyNumber.optional(),
    speed: orNothing(anyNumber),
    heading: orNothing(anyNumber),
    altitude: orNothing(anyNumber),
    altitudeAccuracy: orNothing(anyNumber),
  }),
  /** The phone's name, which tells it apart from others, and from itself before a rest. */
  phone: text(1, 50).optional(),
});

/** Reports where a team is: its phones do so each second. */
export const trackUser = serverOperation('trackUser', [position, id], answers<number>(), {
  letsNextStart: true,
  sendOnce: true,
});

/** Puts a trigger that the team was given on the map, for every team of the group. */
export const placeUserLatLngEvent = serverOperation(
  'placeUserLatLngEvent',
  [id, id, orNothing(id), point],
  answers<void>(),
);

/** Moves a trigger, for one team or for all. */
export const moveLocation = serverOperation(
  'moveLocation',
  [orNothing(id), orNothing(id), id, point],
  answers<number>(),
);

/**
 * Places the triggers that the game puts at random spots, around this position or the team's last one. Without `replace`
 * only when that has not been done yet.
 */
export const placeRandomEvents = serverOperation(
  'placeRandomEvents',
  [id, orNothing(position), flag, z.enum(['group', 'team'])],
  answers<void>(),
);

export const removeMapOverlay = operation('removeMapOverlay', [id], async (call, teamId) => {
  await holdTeam(call, teamId, ['group'], 403, 'removeMapOverlay - Unauthorized');
  const close = (team: Team) => {
    delete team.mapOverlay;
  };
  return Teams.updateMany({ _id: teamId }, close);
});
