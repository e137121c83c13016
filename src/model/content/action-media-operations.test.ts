import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, callNamedAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { makeWorld } from '../testing/world.server.ts';
import { type ActionHome, changeAction, findAction } from './action-home.ts';
import { updateGameActionAR } from './action-media-operations.ts';
import type { ActionSettings } from './actions.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const homes: [home: ActionHome, ids: string[]][] = [
  [{ level: 'gameType' }, ['questionA']],
  [{ level: 'location', _id: 'locationA' }, ['locationA', 'questionA']],
  [{ level: 'group', _id: 'groupA' }, ['groupA', 'questionA']],
];
const [a, b] = [{ url: 'a' }, { url: 'b' }];
const video = { videoType: 'embed', videoProvider: 'vimeo', videoId: '1' } as const;
const geo = { augmentationType: 'geo', augmentationUrl: 'o' } as const;
const view = { vrType: 'equirectangular', vrUrl: 'v' } as const;
const [look, all] = [{ en: 'Look' }, null];

/** What an operation of each level makes of an action, and by how much the versions of game type and copies rise. */
const changes: [names: string, args: unknown[], ActionSettings, ActionSettings, versions: [number, number]][] = [
  ['update*Image', [a, 'en'], { video }, { image: { en: a } }, [1, 1]],
  ['add*Image', [b, all, 0], { pages: [{ image: a }] }, { pages: [{ images: [a, b] }] }, [1, 1]],
  ['update*Video', [video], { image: a }, { video }, [1, 1]],
  ['update*AR', [geo, 'en', look], { ar: null }, { ar: { en: geo }, arButton: look }, [1, 1]],
  ['update*VR', [view, all, look, 0], { pages: [{}] }, { pages: [{ vr: view, vrButton: look }] }, [1, 1]],
  ['remove*Image', [all, all, 0], { images: [a, b] }, { images: [b] }, [1, 0]],
  ['remove*Image', ['en'], { image: { en: a, de: b } }, { image: { de: b } }, [1, 0]],
  ['remove*Image', [all, all, 0, all, 'b'], { images: [a, b] }, { images: [a] }, [1, 0]],
  ['remove*Image', [all, all, 0, all, 'c'], { images: [a, b] }, { images: [a, b] }, [1, 0]],
  ['remove*Image', [all, all, all, all, 'a'], { image: b }, { image: b }, [0, 0]],
  [
    'update*Sound',
    [a, all, 0, 7],
    { pages: [{ page: 8 }, { page: 7 }] },
    { pages: [{ page: 8 }, { page: 7, sound: a }] },
    [1, 1],
  ],
  ['remove*Sound', [all, 0], { pages: [{ sound: a }] }, { pages: [{}] }, [1, 0]],
  ['remove*Video', [], { video }, {}, [1, 0]],
  ['remove*AR', [], { ar: geo, arButton: look }, { ar: null, arButton: look }, [0, 0]],
  ['remove*VR', ['en'], { vr: { en: view } }, { vr: { en: null } }, [0, 0]],
  ['make*MediaMultilingual', [['en', 'de']], { image: a }, { image: { en: a, de: a } }, [0, 0]],
  ['removeMediaFrom*', [], { image: a, images: [b], ar: geo, arButton: look }, { arButton: look }, [0, 0]],
];

test.each(
  homes.flatMap(([home, ids]) =>
    changes.map(([names, ...change]) => [nameOf(names, home), home, ids, ...change] as const),
  ),
)('%s', async (name, home, ids, args, before, after, [own, copied]) => {
  await server.run(() =>
    changeAction(home, 'questionA', action => {
      action.genericProperties = before;
      action.version = 1;
    }),
  );
  const answer = await callNamedAs(server, 'adminA', name, ...ids, ...args);
  expect(answer).toBe(name === 'removeMediaFromGameTypeEventAction' ? null : 1);
  const action = await server.run(() => findAction(home, 'questionA'));
  expect(action?.genericProperties).toEqual(after);
  expect(action?.version).toBe(1 + (home.level === 'gameType' ? own : copied));
});

function nameOf(names: string, { level }: ActionHome): string {
  if (names === 'removeMediaFrom*' && level === 'group') return 'removeMediaGroupGroupGameAction';
  return names.replace(
    '*',
    { gameType: 'GameTypeEventAction', location: 'GameAction', group: 'GroupGameAction' }[level],
  );
}

test('a picture is only tracked with a tracker that exists', async () => {
  const tracked = { ...geo, augmentationType: 'image', arItemId: 'nothing' } as const;
  for (const overlay of [tracked, { augmentationType: 'geo' } as const, null]) {
    await expect(callAs(server, 'adminA', updateGameActionAR, 'locationA', 'questionA', overlay)).rejects.toMatchObject(
      {
        code: 302,
        reason: 'Invalid AR object',
      },
    );
  }
});
