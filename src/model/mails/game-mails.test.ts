/*
 * Follows the mails about a game's results from the call to the mail that the test server keeps:
 * what they hold, in which language, from which sender, and when they leave or wait. The tests
 * share one server and one world, so settings, team addresses, daily counts and proved addresses
 * carry over, and their order matters. Where arrival is checked, the sending runs inside mailsOf,
 * which waits for the expected number of new mails. Delays are not sat out: a test moves a job's
 * due time or the clock, then wakes the jobs.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { mailsOut } from '#allowances.ts';
import { job } from '#platform/server/jobs.ts';
import { keptMails } from '#platform/server/mail.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import { removeUserAccount, toggleUserRole } from '../office/account-operations.ts';
import { leavesAsMuch } from '../office/daily-use.server.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { noteStranger } from '../office/strangers.server.ts';
import { mailScores } from '../play/scores-mail.ts';
import { Groups, Teams, Uploads } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { paceAfter, sendAuthorsMail } from './authors-mails.server.ts';
import { sendMailWithGameData, sendMailWithGameDataToAll } from './game-mails.ts';
import { mostReceivers } from './strangers-mails.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer({
    settings: {
      public: { SERVER_URL: 'https://play.example' },
      private: {
        MAIL_FROM: 'Games <mail@play.example>',
        MAIL_ADMIN: 'operator@play.example',
        POSTMARK_SETTINGS: { default: { POSTMARK_MAIL_FROM_EMAILS: ['tours@play.example'] } },
      },
    },
  });
  await makeWorld(server);
  await server.transaction(async () => {
    await Groups.update('groupA', ({ game }) => {
      for (const property of game.properties) property.propertyShowHighscore = true;
    });
    // The values 7 and 31 differ from the places 1 and 2, so a table cell with one of them tells
    // whose score it is. The second name carries a tag and a web address, neither of which may
    // reach a mail.
    for (const [teamId, teamName, value] of [
      ['teamA', 'Otters', 7],
      ['teamA2', '<b>Foxes of evil.example', 31],
    ] as const) {
      await Teams.update(teamId, team => {
        Object.assign(team, { teamName, teamLanguage: teamId === 'teamA' ? 'de' : 'en' });
        for (const property of team.properties) property.value = value;
      });
      // The address is relative, and the mail has to make it absolute. A subDirectory with "video"
      // in it would keep the picture out.
      const fileInfo = { url: `/files/${teamId}.jpg`, subDirectory: 'user-generated/photos' };
      await Uploads.insert({ _groupId: 'acme', groupId: 'groupA', teamId, fileInfo, created: 1, lastUpdated: 1 });
    }
  });
});
afterAll(() => server.close());

const set = (settings: GameTypeSettings) =>
  server.run(() =>
    Groups.update('groupA', group => {
      // Replaces all settings, so nothing that an earlier test chose remains. A test that doesn't
      // call this runs with those of the test before.
      group.game.genericProperties = settings;
    }),
  );

/** After the clock has been moved: jobs look at it only when one is due before all others. */
const wakers = [job('any job', () => {}), job('any job for mail', () => {}, { outside: 'mail server' })];

/** The mails that arrive after this step, by their receivers. */
async function mailsOf(count: number, send: () => Promise<unknown>) {
  // Counted before sending, so that mails of earlier tests are cut off below.
  const before = (await keptMails(server)).length;
  await send();
  return eventually(async () => {
    const mails = (await keptMails(server)).slice(before);
    expect(mails).toHaveLength(count);
    // Jobs may finish in any order. Sorting by receiver lets tests take the mails apart by
    // position.
    return mails.sort((a, b) => String(a.to).localeCompare(String(b.to)));
  });
}

/**
 * Names the parts found in a mail, in the order of this object, which the expected lists must
 * follow. The angle brackets demand a whole cell, so 7 isn't found within 17, and ".jpg" keeps
 * teamA from matching teamA2.
 */
const holds = (html = '') =>
  Object.entries({ own: '>7<', others: '>31<', ownPhoto: 'files/teamA.jpg', othersPhoto: 'files/teamA2.jpg' })
    .filter(([, sign]) => html.includes(sign))
    .map(([name]) => name);

test.each<[GameTypeSettings, string[]]>([
  [{}, ['own', 'others', 'ownPhoto', 'othersPhoto']],
  [{ gameTypeSendScores: 'all', gameTypeSendPhotos: 'none' }, ['own', 'others']],
  [{ gameTypeSendScores: 'own', gameTypeSendPhotos: 'own' }, ['own', 'ownPhoto']],
  [{ gameTypeSendScores: 'none', gameTypeSendPhotos: 'all' }, ['ownPhoto', 'othersPhoto']],
])('with %j a team gets %j', async (settings, parts) => {
  await set(settings);
  // Without a language in the call the team's own one counts, here German, hence the subject
  // expected below.
  const [mail] = await mailsOf(1, () =>
    callAs(server, 'hostA', sendMailWithGameData, 'groupA', 'teamA', null, 'anne@example.com'),
  );
  expect(holds(mail?.html)).toEqual(parts);
  expect(mail?.html).toMatch(/https:\/\/play\.example\/results\?token=[\w-]+&#38;teamId=teamA/);
  // As soon as scores or photos are limited to the team's own, the link must not carry the token
  // with "publicgroupA". The row with "none" and "all" still has it.
  const isForOneTeam = Object.values(settings).includes('own');
  expect(mail?.html?.includes('publicgroupA')).toBe(!isForOneTeam);
  expect(mail?.html).not.toMatch(/<b>Foxes|evil\.example/);
  expect(mail?.subject).toMatch(/^Dein Spiel/);
});

test('the scores of a game that ends for all leave once, after the last turn, and none comes for who reads hours later', async () => {
  const turn = (...teamIds: string[]) =>
    server.transaction(() => {
      const receivers = teamIds.map(teamId => ({ teamId, addresses: `${teamId}@team.example` }));
      return mailScores('groupA', receivers, 'end of day');
    });
  const waiting = () => server.driver.query("SELECT due FROM jobs WHERE kind = 'scores of a firing'");
  await turn('teamA', 'teamA2');
  const [first] = await waiting();
  // Due times are in milliseconds. Without this pause both turns could fall into the same one, and
  // the second would not be later.
  await sleep(2);
  // A turn without receivers still puts the waiting mails off, as those gathered before are kept
  // and scheduled anew.
  await turn();
  expect(Number((await waiting())[0]?.due)).toBeGreaterThan(Number(first?.due));
  await mailsOf(2, async () => {
    // Brings the job forward instead of waiting the ten seconds after the last turn. The changed
    // row alone wakes nobody, so a waker follows.
    await server.driver.query("UPDATE jobs SET due = 0 WHERE kind = 'scores of a firing'");
    await server.run(() => wakers[0]?.schedule('0', new Date(0), undefined));
  });
  // The gathered receivers have left with their job, so an empty turn finds nothing to send and
  // must not schedule another one.
  await turn();
  expect(await waiting()).toEqual([]);
});

test("each team gets the author's words in its own language, from a sender that the customer may use", async () => {
  // There are only English words, so the German team gets the standard ones. The underscores
  // within the address must survive, while those around "not" are marks.
  const words = {
    gameTypeSendScoresSubject: { en: '*Well* played' },
    gameTypeSendScoresBody: { en: 'See you <soon>: *https://a.example/b_c_d*\nor _not_' },
  };
  await set({
    ...words,
    gameTypeSendScoresFromName: 'City "Tours"',
    gameTypeSendScoresFromEmail: 'tours@play.example',
  });
  await server.run(() =>
    Teams.update('teamA2', team => {
      // This address stays for the tests that follow: the next one counts on both teams being
      // reachable.
      team.fields = { email: 'foxes@team.example' };
    }),
  );
  const [otters, foxes] = await mailsOf(2, () => callAs(server, 'adminA', sendMailWithGameDataToAll, 'groupA', true));
  expect(otters).toMatchObject({ to: 'a@team.example', subject: expect.stringContaining('Dein Spiel') });
  expect(foxes).toMatchObject({
    to: 'foxes@team.example',
    subject: 'Well played',
    from: '"City Tours" <tours@play.example>',
    html: expect.stringContaining('See you &lt;soon&gt;: <strong>https://a.example/b_c_d</strong><br>or <em>not</em>'),
    text: expect.stringContaining('See you <soon>: https://a.example/b_c_d\nor not'),
  });
});

test('many teams are read once for all of their mails', async () => {
  await set({});
  // With the two teams of the world these make 27 mails, which leave in three jobs of 10, 10 and
  // 7. The copies take over the address of teamA.
  const copies = Array.from({ length: 25 }, (_, i) => ({ _id: `copy${i}`, teamName: `Copy ${i}` }));
  await server.run(async () => {
    const team = await Teams.findOne('teamA');
    if (team) await Teams.insertMany(copies.map(copy => ({ ...team, ...copy })));
  });
  const find = vi.spyOn(Teams, 'find');
  await mailsOf(27, () => callAs(server, 'adminA', sendMailWithGameDataToAll, 'groupA'));
  // Only the reading for the mails asks for "properties". The one that gathers the receivers asks
  // for "fields" alone and isn't counted.
  expect(find.mock.calls.filter(([, options]) => String(options?.fields).includes('properties'))).toHaveLength(1);
  find.mockRestore();
  await server.run(() => Teams.remove({ _id: { in: copies.map(({ _id }) => _id) } }));
});

test('fixed addresses get the whole group once a language, with copies, and never from a foreign sender', async () => {
  // The empty English entry is no address list and is dropped, so one mail goes out, to both
  // German addresses together.
  await set({
    gameTypeSendScoresTo: 'fixed',
    gameTypeSendScoresToAddress: { de: 'a@office.example,b@office.example', en: '' },
    gameTypeSendScoresBcc: 'boss@office.example',
    gameTypeSendScoresFromEmail: 'somebody@else.example',
  });
  const [mail] = await mailsOf(1, () => callAs(server, 'adminA', sendMailWithGameDataToAll, 'groupA'));
  expect(mail).toMatchObject({
    to: 'a@office.example,b@office.example',
    bcc: 'boss@office.example',
    from: 'Games <mail@play.example>',
  });
  // There is no team to limit it to and no setting that does, so scores and photos of both teams
  // are in it.
  expect(holds(mail?.html)).toHaveLength(4);
});

test('the mails of an author who has proved no address wait until that is done', async () => {
  const prove = (verified: boolean) =>
    server.run(() =>
      Users.update('adminA', user => {
        user.emails = [{ address: 'admin@acme.example', verified }];
      }),
    );
  await prove(false);
  // What counts is the game's owner, not the leader who calls. The mail of the other group shows
  // that sending goes on while the first one waits.
  const mailed = await mailsOf(1, async () => {
    await callAs(server, 'leaderA', sendMailWithGameData, 'groupA', 'teamA', null, 'a@b.example');
    await callAs(server, 'leaderB', sendMailWithGameData, 'groupB', 'teamB', null, 'b@b.example');
  });
  expect(mailed).toMatchObject([{ to: 'b@b.example' }]);
  // Proving the address is enough to release the mail. It also has to stay proved, since later
  // tests mail from this group.
  expect(await mailsOf(1, () => prove(true))).toMatchObject([{ to: 'a@b.example' }]);
});

// Addresses from play get more room than typed ones: 151 typed ones are too many on an unused day,
// while 120 from play still pass after 300 others.
test.each([
  ['a first outing', 0, 120, true, true],
  ['a flood', 0, 301, true, false],
  ['a first outing after two floods', 450, 75, true, true],
  ['typed addresses', 0, 151, false, false],
  ['addresses from play after a flood of typed ones', 300, 120, true, true],
])(
  'what strangers may mail in a day has room for %s: after %i, %i, %s: %s',
  (_what, all, receivers, isFromPlay, expected) => {
    expect(leavesAsMuch({ all, own: 0 }, receivers, mostReceivers(isFromPlay))).toBe(expected);
  },
);

const untilNoMailIsDue = () =>
  eventually(async () => {
    const due = await server.driver.query("SELECT name FROM jobs WHERE kind LIKE 'mail%' AND due <= $1", [Date.now()]);
    // Jobs that are due by the moved clock don't start by themselves. Each failed try schedules
    // both wakers again, one for ordinary jobs and one for those that use the mail server.
    if (due.length)
      await server.run(() => Promise.all(wakers.map((one, i) => one.schedule(`${i}`, new Date(0), undefined))));
    expect(due).toEqual([]);
  });

test('a stranger’s flood waits behind itself, until a day later or until the operator knows the customer', async () => {
  onTestFinished(() => void vi.useRealTimers());
  // Copies count as receivers too: each mail of the flood has three addresses and three copies,
  // six in all.
  await set({ gameTypeSendScoresBcc: 'd@x.example,e@x.example,f@x.example' });
  await server.run(async () => {
    await noteStranger('acme', '4.4.4.4');
    await noteStranger('bolt', '5.5.5.5');
    // Raises what the group may mail by hand in a day. Otherwise the flood could be refused with
    // 429 before any mail had to wait.
    await Groups.update('groupA', group => void Object.assign(group, { groupTeamCount: 100 }));
  });
  const send = (letter: 'A' | 'B', to: string) =>
    callAs(server, `leader${letter}`, sendMailWithGameData, `group${letter}`, `team${letter}`, null, to);
  const flood = async (mails: number) => {
    for (let i = 0; i < mails; i++) await send('A', `a${i}@x.example,b${i}@x.example,c${i}@x.example`);
  };
  // 25 mails of the flood leave, 25 × 6 = 150 receivers, and five wait. The other four are the
  // three single mails and one notice to the operator. The last mail passes its own customer's
  // flood because it goes to the address that the team gave.
  const first = await mailsOf(29, async () => {
    await flood(30);
    for (const to of ['b@team.example', 'typed@b.example']) await send('B', to);
    await send('A', 'a@team.example');
  });
  expect(first.map(({ to }) => to)).toEqual(
    expect.arrayContaining(['a@team.example', 'b@team.example', 'typed@b.example']),
  );
  const notices = first.filter(({ to }) => to === 'operator@play.example');
  expect(notices).toMatchObject([{ html: expect.stringContaining('acme (account: adminA)') }]);

  // Only the date is moved. Timers stay real, or the retries of eventually would stand still.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 24 * 60 * 60 * 1000 });
  await mailsOf(5, untilNoMailIsDue);
  // The five that waited used 30 of the new day's 150 receivers, which leaves room for 20 mails,
  // and the 21st waits until the role is given.
  await mailsOf(20, () => flood(21));
  await mailsOf(1, () => callAs(server, 'root', toggleUserRole, 'adminA', 'gameleader'));
});

test('an hour’s mails leave at once, the others as the hours pass', () => {
  const now = Date.now();
  // A pace far in the past earns no more than one hour's mails: the first round ends no later than
  // now, the second exactly 60 minutes ahead.
  let pace = 0;
  for (let i = 0; i < mailsOut.ofCustomer.atOnce; i++) pace = paceAfter(pace, now);
  expect(pace).toBeLessThanOrEqual(now);
  for (let i = 0; i < mailsOut.ofCustomer.atOnce; i++) pace = paceAfter(pace, now);
  expect(Math.round((pace - now) / 60_000)).toBe(60);
});

test('a mail to something that is no address is refused', async () => {
  await expect(callAs(server, 'leaderA', sendMailWithGameData, 'groupA', 'teamA', null, 'anne@')).rejects.toMatchObject(
    { code: 422 },
  );
});

test('whoever leads a group mails its results to as many addresses as its teams may need, each day', async () => {
  await server.run(() => Groups.update('otherA', group => void Object.assign(group, { groupTeamCount: 1 })));
  // The limit counts addresses, and each call has three. The allowance must be divisible by three,
  // or a call within the loop would already be refused.
  const most = mailsOut.byHand(1) / 3;
  const send = (i: number) =>
    callAs(server, 'leaderA', sendMailWithGameData, 'otherA', null, null, `a${i}@x.example,b@x.example,c@x.example`);
  for (let i = 0; i < most; i++) await send(i);
  await expect(send(most)).rejects.toMatchObject({ code: 429 });
});

test('mails that wait count in what a customer stores in a day', async () => {
  await server.transaction(async () => {
    await Users.update('adminB', user => {
      user.emails = [{ address: 'admin@bolt.example', verified: false }];
    });
    const owner = await Users.findOne('adminB');
    // Uses up the day's allowance beforehand. The author's address is unproved, so the mail would
    // have to be stored, and that is refused with 413.
    if (owner) await countForAuthors('records', owner, 5_000_000_000);
  });
  const sent = callAs(server, 'leaderB', sendMailWithGameData, 'groupB', 'teamB', null, 'b@b.example');
  await expect(sent).rejects.toMatchObject({ code: 413 });
});

test('the mails of a stranger that wait go with its accounts, though its games are kept', async () => {
  const waiting = () => server.driver.query('SELECT _id FROM "waiting mails"');
  const to = Array.from({ length: mailsOut.ofStrangers }, (_, i) => `${i}@x.example`);
  await server.run(async () => {
    // Noted anew, since an earlier test ended with the operator knowing this customer. So many
    // receivers at once make the mail wait.
    await noteStranger('acme', '6.6.6.6');
    await sendAuthorsMail({ owner: 'adminA', customer: 'acme', mail: { to, subject: 'You have won', html: '' } });
  });
  expect(await waiting()).toHaveLength(1);
  const people = await server.run(() => Users.find({ group: 'acme', groupId: null }));
  // Removes the accounts that other tests call with, so this test has to stay the last.
  for (const { _id } of people) await callAs(server, 'root', removeUserAccount, _id);
  expect(await waiting()).toEqual([]);
});
