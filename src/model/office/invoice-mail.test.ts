import { strFromU8, unzipSync } from 'fflate';
import { expect, onTestFinished, test } from 'vitest';
import { job } from '#platform/server/jobs.ts';
import { keptMails } from '#platform/server/mail.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import '../all.server.ts';
import { GroupStats, Groups, PrepaidTransactions, Teams } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { toggleUserCredits } from './account-operations.ts';
import { customersToBill } from './invoice-mail.server.ts';
import { Pricing } from './pricing.ts';
import { snapshotOf } from './snapshots.ts';
import { addUsageTransaction } from './usage.ts';

/** The values in a row of the sheet that the mail brings. */
function rowsOf(mail: Awaited<ReturnType<typeof keptMails>>[number] | undefined) {
  const files = unzipSync(Buffer.from(mail?.attachments[0]?.content ?? '', 'base64'));
  const sheet = strFromU8(files['xl/worksheets/sheet1.xml'] ?? new Uint8Array());
  const row = (number: number) => new RegExp(`<row r="${number}">.*?</row>`).exec(sheet)?.[0];
  const values = (number: number) => [...(row(number) ?? '').matchAll(/<(?:v|t)>(.*?)</g)].map(([, value]) => value);
  return { row, values };
}

/** Jobs look at the clock only when one is due before all others. */
const anyJob = job('any job', () => {});

test('the operator gets a customer’s usage of a month in the workbook made for it', async () => {
  const server = await testServer({ settings: { private: { MAIL_ADMIN: 'office@games.example' } } });
  onTestFinished(() => server.close());
  await makeWorld(server);
  await server.run(async () => {
    for (const [groupId, isTest] of [
      ['groupA', false],
      ['otherA', true],
      ['groupB', false],
    ] as const) {
      const [group, teams] = [await Groups.findOne(groupId), await Teams.find({ groupId })];
      if (!group) throw new Error('The world lacks a group.');
      const played = { created: Date.UTC(2024, 1, 3, 10), lastUpdated: Date.UTC(2024, 1, 3, 12) };
      const dated = { ...group, groupGameDate: Date.UTC(2024, 1, 3) / 1000, groupIsTest: isTest };
      await GroupStats.insert({
        ...snapshotOf(
          dated,
          teams.map(team => ({ ...team, ...played })),
          [],
        ),
        _groupId: group._groupId,
      });
    }
    for (const [day, partition] of [
      ['2024-02-29', 'acme'],
      ['2024-02-01', 'bolt'],
      ['2024-03-01', 'acme'],
    ] as const) {
      const paid = { groupId: 'gone', groupName: 'gone', userCount: 3 };
      await PrepaidTransactions.insert({ ...paid, partition, created: new Date(day) });
    }
    await Pricing.emailInvoiceExcel('acme', 'Feb 2024');
  });
  await expect.poll(() => keptMails(server)).toHaveLength(1);
  const [mail] = await keptMails(server);
  expect(mail).toMatchObject({
    to: 'office@games.example',
    subject: 'Invoicing | Feb 2024',
    attachments: [{ filename: 'Invoice Feb 2024 - acme.xlsx' }],
  });
  const { row, values } = rowsOf(mail);
  expect([values(3), values(5), values(31), values(32)]).toEqual([
    ['1 Feb 2024', '0', '0', '0'],
    ['3 Feb 2024', '2', '0', '0'],
    ['29 Feb 2024', '0', '0', '0'],
    [],
  ]);
  // The teams of groups that were paid for are billed then, not when they play.
  expect([values(34)[1], values(35)[1]]).toEqual(['1', '3']);
  expect(row(35)).toMatch(/<f>B35\*\$B\$1</);
  // Formats and formulas of the template stay.
  expect(row(5)).toMatch(/<c r="B5" s="\d+"><v>2<.*<f>\(B5-D5\)\*\$B\$1</);
});

test.each([
  ['where customers pay by credits, those whom the staff took off them', 'credits', ['acme']],
  [
    'where customers have a contract, all of them, also who has left since the month',
    undefined,
    ['acme', 'bolt', 'gone'],
  ],
])('%s get a workbook', async (_who, invoicing, customers) => {
  const server = await testServer({ settings: { public: { invoicing } } });
  onTestFinished(() => server.close());
  await makeWorld(server);
  await server.run(async () => {
    await Users.update('adminB', user => void Object.assign(user, { useCredits: true }));
    const [group, teams] = [await Groups.findOne('groupA'), await Teams.find({ groupId: 'groupA' })];
    if (group) await GroupStats.insert(snapshotOf({ ...group, _groupId: ['gone', 'TrovelRoot'] }, teams, []));
  });
  expect(await server.run(() => customersToBill('May 2097'))).toEqual(customers);
});

test('whoever changes between credits and contract pays for each team once, also for older ones', async () => {
  const server = await testServer({
    settings: { public: { invoicing: 'credits' }, private: { MAIL_ADMIN: 'office@games.example' } },
  });
  onTestFinished(() => server.close());
  await makeWorld(server);
  const toggle = (account: string) => callAs(server, 'root', toggleUserCredits, account);
  const play = (...teams: [groupId: string, teamId: string][]) =>
    server.run(async () => {
      for (const team of teams) await addUsageTransaction(...team);
    });
  // The way of paying is the customer's, whichever of its admins the staff choose.
  await toggle('colleagueA');
  await server.run(async () => {
    // The group is paid by contract before its teams play.
    await Groups.update('otherB', group => void Object.assign(group, { groupPaymentMethod: 'prepaid' }));
    const paid = { groupId: 'otherB', groupName: 'otherB', userCount: 1, partition: 'bolt', isBilledByMonth: true };
    await PrepaidTransactions.insert({ ...paid, created: new Date('2024-02-01') });
  });
  await play(['groupA', 'teamA'], ['groupB', 'teamB'], ['otherA', 'strangeA']);
  // The team was made before anybody noted who pays.
  await server.run(() => Teams.update('strangeA', team => void delete team.isBilledByMonth));
  for (const account of ['adminA', 'adminB']) await toggle(account);
  await play(['groupA', 'teamA2'], ['groupB', 'teamB2'], ['otherB', 'strangeB']);

  await server.run(async () => {
    const played = { created: Date.UTC(2024, 1, 1, 10), lastUpdated: Date.UTC(2024, 1, 1, 12) };
    for (const group of await Groups.find({})) {
      const teams = (await Teams.find({ groupId: group._id })).map(team => ({ ...team, ...played }));
      await GroupStats.insert(snapshotOf({ ...group, groupGameDate: Date.UTC(2024, 1, 1) / 1000 }, teams, []));
    }
    expect(await customersToBill('Feb 2024')).toEqual(['acme', 'bolt']);
    for (const customer of ['acme', 'bolt']) await Pricing.emailInvoiceExcel(customer, 'Feb 2024');
  });
  await expect.poll(async () => (await keptMails(server)).filter(mail => mail.attachments.length)).toHaveLength(2);
  const fileOf = (mail: { attachments: { filename: string }[] }) => mail.attachments[0]?.filename ?? '';
  const workbooks = (await keptMails(server)).filter(fileOf).toSorted((a, b) => fileOf(a).localeCompare(fileOf(b)));
  const billed = workbooks.map(mail => rowsOf(mail).values);
  const paid = await server.run(async () =>
    (await Users.find({ _id: { in: ['adminA', 'adminB'] } }, { sort: { _id: 1 } })).map(({ credits }) => credits),
  );
  // Of three teams each, two are paid otherwise: by credits, or with their group, which the first bill counts.
  expect(billed.map(values => [values(3), values(34)[1]])).toEqual([
    [['1 Feb 2024', '3', '0', '2'], '0'],
    [['1 Feb 2024', '3', '0', '2'], '1'],
  ]);
  expect(paid).toEqual([-2, -1]);
});

test('a server that was off when a month ended counts it before it asks whom to bill', async () => {
  const server = await testServer({
    settings: { public: { invoicing: 'credits' }, private: { MAIL_ADMIN: 'office@games.example' } },
  });
  onTestFinished(() => server.close());
  await makeWorld(server);
  const now = new Date();
  const monthStart = Date.UTC(now.getUTCFullYear(), now.getUTCMonth());
  // The customer had a contract then, and pays with credits by now.
  await server.run(async () => {
    await Users.update('adminA', user => void Object.assign(user, { useCredits: true }));
    const played = { isBilledByMonth: true, created: monthStart - 2 * 3_600_000, lastUpdated: monthStart - 3_600_000 };
    await Teams.update('teamA', team => void Object.assign(team, played));
  });
  for (const [i, name] of ['invoice mails', 'month snapshots'].entries()) {
    await server.driver.query('UPDATE jobs SET due = $1 WHERE name = $2', [monthStart + i, name]);
  }
  await server.run(() => anyJob.soon(undefined));
  const files = async () => (await keptMails(server)).flatMap(mail => mail.attachments.map(({ filename }) => filename));
  await expect.poll(files, { timeout: 20_000 }).toContainEqual(expect.stringMatching(/ - acme.xlsx$/));
});
