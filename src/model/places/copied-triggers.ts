import { z } from 'zod';
import { told } from '#core/i18n/refusals.ts';
import { mergedOver } from '#core/merging.ts';
import { anyNumber, id, orNothing } from '#platform/shared/arguments.ts';
import type { Draft } from '#platform/shared/documents.ts';
import { type Call, operation } from '#platform/shared/operation.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { began, flag, texts } from '../content/setting-rules.ts';
import type { TriggerCopy } from '../content/triggers.ts';
import { lockGroup } from './group-lock.ts';
import { Groups } from './groups.ts';
import { noLocation, point } from './location-operations.ts';
import { Games, type Location } from './locations.ts';

/** Says that the first argument names a group, whose own copy of the game is meant. */
const forGroup = orNothing(flag.schema);

/** Changes the game of a Location or of a group and gives what the function returned; nothing without one. */
async function changeGame<R>(
  targetId: string,
  ofGroup: boolean | null | undefined,
  change: (game: Draft<Location>) => R,
): Promise<R | undefined> {
  if (!ofGroup) return Games.update(targetId, change);
  await lockGroup(targetId);
  return Groups.update(targetId, ({ game }) => change(game));
}

const withId = (eventId: string) => (trigger: { _id: string }) => trigger._id === eventId;

/** Changes one trigger of a game and gives the number of changed documents. */
async function changeTrigger(
  call: Call,
  name: string,
  [targetId, eventId, ofGroup]: [targetId: string, eventId: string, ofGroup: boolean | null | undefined],
  change: (trigger: Draft<TriggerCopy>) => void,
): Promise<number> {
  await requireRole(call, ['root', 'admin'], 403, `${name} - Unauthorized`);
  const found = await changeGame(targetId, ofGroup, ({ events }) => {
    const trigger = events.find(withId(eventId));
    if (trigger) change(trigger);
    return trigger !== undefined;
  });
  refuseUnless(found !== undefined, 404, ofGroup ? 'No group found for given ID' : noLocation);
  refuseUnless(found, 404, 'No events found for given ID');
  return 1;
}

export const addEventLatLng = operation(
  'addEventLatLng',
  [id, id, point, forGroup],
  (call, targetId, eventId, { lat, lng }, ofGroup) =>
    changeTrigger(call, 'addEventLatLng', [targetId, eventId, ofGroup], trigger => {
      trigger.latlng = { lat, lng };
    }),
);

export const removeEventLatLng = operation(
  'removeEventLatLng',
  [id, id, forGroup],
  (call, targetId, eventId, ofGroup) =>
    changeTrigger(call, 'removeEventLatLng', [targetId, eventId, ofGroup], trigger => {
      delete trigger.latlng;
    }),
);

export const hideEvent = operation(
  'hideEvent',
  [id, id, flag.schema, forGroup],
  (call, targetId, eventId, hide, ofGroup) =>
    changeTrigger(call, 'hideEvent', [targetId, eventId, ofGroup], trigger => {
      trigger.hidden = hide;
    }),
);

export const setEventRadius = operation(
  'setEventRadius',
  [id, id, anyNumber, forGroup],
  (call, targetId, eventId, radius, ofGroup) =>
    changeTrigger(call, 'setEventRadius', [targetId, eventId, ofGroup], trigger => {
      trigger.eventRadius = radius;
    }),
);

export const updateGameCenterLatLng = operation(
  'updateGameCenterLatLng',
  [id, point, forGroup],
  async (call, targetId, latlng, ofGroup) => {
    await requireRole(call, ['root', 'admin'], 403, 'addEventLatLng - Unauthorized');
    const isDone = await changeGame(targetId, ofGroup, game => {
      game.gameCenterLatLng = latlng;
      return true;
    });
    refuseUnless(!!isDone, 404, ofGroup ? 'No group found for given ID' : noLocation);
    return 1;
  },
);

const perLanguage = orNothing(texts.schema);
const isFilled = (given: z.output<typeof perLanguage>) => !!given && Object.keys(given).length > 0;

const textsBefore = z.object({ eventName: texts.schema, eventDescription: texts.schema });

export const updateGameEventNameDescription = operation(
  'updateGameEventNameDescription',
  [id, id, perLanguage, perLanguage, forGroup, began(textsBefore)],
  async (call, targetId, eventId, eventName, eventDescription, ofGroup, before) => {
    await requireRole(call, ['root', 'admin'], 403, 'updateGame - Unauthorized');
    const target = ofGroup ? await Groups.findOne(targetId) : await Games.findOne(targetId);
    refuseUnless(!!target, 404, ofGroup ? 'No Group found for given ID' : noLocation);
    refuseUnless(isFilled(eventName), 302, told('admin_gametype_triggers_name_error', {}, 'You must fill the name.'));
    refuseUnless(
      isFilled(eventDescription),
      302,
      told('admin_gametype_triggers_description_error', {}, 'You must fill the description.'),
    );
    await changeGame(targetId, ofGroup, ({ events }) => {
      const trigger = events.find(withId(eventId));
      if (!trigger) return;
      Object.assign(
        trigger,
        mergedOver({ eventName, eventDescription }, before, trigger, Object.keys(textsBefore.shape)),
      );
    });
    call.server?.log('Updated Trigger Name/Description', { targetId, eventId });
  },
);
