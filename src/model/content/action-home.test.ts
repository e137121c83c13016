import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { makeWorld } from '../testing/world.server.ts';
import { type ActionHome, changeAction, findAction } from './action-home.ts';
import { mediumAt, setMedium } from './action-media.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const homes: ActionHome[] = [
  { level: 'gameType' },
  { level: 'location', _id: 'locationA' },
  { level: 'group', _id: 'groupA' },
];

test.each(homes)('a medium put into the action of $level stands there alone', home =>
  server.transaction(async () => {
    const picture = { url: `${home.level}.png` };
    await changeAction(home, 'questionA', action => setMedium(action, 'image', picture, { forLang: 'en' }));
    for (const other of [...homes, { level: 'group', _id: 'otherA' } as const]) {
      const action = await findAction(other, 'questionA');
      const found = action && mediumAt(action, 'image', { forLang: 'en' });
      expect(found?.url === picture.url, JSON.stringify(other)).toBe(other === home);
    }
  }),
);

test('an action that is not there is neither found nor changed', () =>
  server.transaction(async () => {
    for (const home of homes) {
      expect(await findAction(home, 'questionB')).toEqual(home.level === 'gameType' ? expect.anything() : undefined);
      expect(await changeAction(home, 'nothing', () => 1)).toBeUndefined();
    }
  }));
