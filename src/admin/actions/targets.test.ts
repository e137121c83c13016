import { expect, test, vi } from 'vitest';
import type { ActionKind } from '#model/content/actions.ts';
import type { TriggerKind, TriggerSettings } from '#model/content/triggers.ts';
import { provideLive } from '#platform/shared/collection.ts';
import { newValues } from './action-values.ts';
import { concernsOneTeam, targetsFor, targetsToSave } from './targets.ts';

let open: string;
vi.mock('#ui/navigation.ts', () => ({ currentPage: () => ({ name: 'gametype.edit', params: { _id: 'tour' } }) }));
vi.mock('#platform/client/page.ts', () => ({ clientState: { get: () => open } }));

const trigger = (_id: string, eventType: TriggerKind, genericProperties: TriggerSettings = {}) => ({
  _id,
  eventType,
  genericProperties,
});
const triggers = [
  trigger('gate', 'latlng'),
  trigger('camp', 'latlng', { eventPlacement: 'user', blankEventUponPlacement: 'pitched' }),
  trigger('pitched', 'blank', { tied: true }),
  trigger('hint', 'blank'),
  trigger('end', 'blank'),
  trigger('clock', 'timer'),
  trigger('bell', 'user'),
];
provideLive(() => ({ find: () => triggers }) as never);

test.each<[ActionKind, string, string[]]>([
  ['fireblank', 'gate', ['hint', 'end']],
  ['fireblank', 'hint', ['end']],
  ['starttimer', 'gate', ['clock']],
  ['starttimer', 'clock', []],
  ['changelatlngvisible', 'gate', ['gate']],
  ['changelatlngvisible', 'camp', ['gate', 'camp']],
  ['changelatlngactive', 'pitched', ['gate', 'camp']],
  ['placeuserlatlng', 'gate', ['camp']],
  ['changelatlngcompass', 'gate', ['gate', 'camp']],
  ['changeuserbuttonactive', 'bell', ['bell']],
  ['changeproperty', 'gate', []],
])('%s under the trigger %s can work on %j', (kind, under, targets) => {
  open = under;
  expect(targetsFor(kind).map(({ _id }) => _id)).toEqual(targets);
});

test('all triggers are those that were offered, also a place of the players under itself', () => {
  open = 'camp';
  const save = (targetEventId: string[]) => targetsToSave({ ...newValues('changelatlngvisible'), targetEventId });
  expect([save(['all']), save(['camp'])]).toEqual([['gate', 'camp'], ['camp']]);
});

test.each<[ActionKind, string, under: string, boolean]>([
  ['changelatlngvisible', 'gate', 'hint', false],
  ['changelatlngvisible', 'gate', 'camp', true],
  ['changelatlngactive', 'camp', 'pitched', true],
  ['changelatlngactive', 'gate', 'pitched', false],
  ['changelatlngcompass', 'gate', 'camp', false],
  ['changeuserbuttonactive', 'bell', 'camp', false],
])('%s of %s under the trigger %s never reaches other teams: %s', (kind, targetEventId, under, isAlone) => {
  const owner = triggers.find(({ _id }) => _id === under);
  expect(concernsOneTeam({ ...newValues(kind), targetEventId }, owner)).toBe(isAlone);
});
