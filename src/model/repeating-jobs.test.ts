import { strFromU8, unzipSync } from 'fflate';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { jobKinds } from '#platform/server/job-kinds.ts';
import { keptMails } from '#platform/server/mail.ts';
import '#platform/server/reclaim-space.ts';
import { testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import { stores } from '#tests/support/stores.ts';
import './all.server.ts';
import { asPlay } from './play/teams.ts';
import { Teams } from './registry.ts';
import { makeWorld } from './testing/world.server.ts';

const settings = { public: {}, private: { MAIL_ADMIN: 'office@example.org' } };

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2097-06-02T12:00Z') }));
afterEach(() => void vi.useRealTimers());

describe.each(stores)('on $store', ({ open }) => {
  test('every job of the nights and months runs to its end, also after a month without a server and with broken accounts', async () => {
    const driver = await open();
    const { close } = driver;
    driver.close = async () => {};
    const before = await testServer({ driver, settings });
    await makeWorld(before);
    for (const roles of ['admin', [null, { role: 'admin', scope: null }]]) {
      await before.run(() => Users.insert({ group: 'bolt', roles } as never));
    }
    vi.setSystemTime(new Date('2097-06-02T13:00Z'));
    await before.run(() => Teams.update('teamA', team => void Object.assign(team, { teamPlayerCount: 5 }), asPlay));
    await before.close();

    vi.setSystemTime(new Date('2097-07-10T12:00Z'));
    driver.close = close;
    const server = await testServer({ driver, settings });
    const repeating = [...jobKinds].flatMap(([name, { rhythm }]) => (rhythm ? [name] : []));
    await eventually(async () => {
      const done = await driver.query('SELECT name FROM jobs WHERE due > $1 AND tries = 0', [Date.now()]);
      expect(done.map(({ name }) => name)).toEqual(expect.arrayContaining(repeating));
    });
    // Games that were played before the pause are counted by the time that the invoice tells of them.
    const invoice = await eventually(async () => {
      const files = (await keptMails(server)).flatMap(({ attachments }) => attachments);
      const found = files.find(({ filename }) => filename === 'Invoice Jun 2097 - acme.xlsx');
      if (!found) throw new Error('The mail isn’t written yet.');
      return found;
    });
    const { 'xl/worksheets/sheet1.xml': sheet } = unzipSync(Buffer.from(invoice.content, 'base64'));
    expect(strFromU8(sheet ?? new Uint8Array())).toMatch(/2 Jun 2097<\/t><\/is><\/c><c [^>]*><v>1</);
    await server.close();
  });
});
