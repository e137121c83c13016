import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { billedPhones } from '#allowances.ts';
import { inPartition } from '#platform/server/partitions-and-locks.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import { stores } from '#tests/support/stores.ts';
import '../all.server.ts';
import { snapshotOf } from '../office/snapshots.ts';
import { dayOf, daySeconds } from '../places/game-day.ts';
import type { Group } from '../places/groups.ts';
import { AccessCodes, Devices, Groups, Teams, Tracks } from '../registry.ts';
import { people } from '../testing/people.ts';
import { makeWorld } from '../testing/world.server.ts';
import { findAllSupportDevices, logoutDevice, setDeviceLanguage, switchMain } from './device-operations.ts';
import { TestGame } from './engine/test-game.ts';
import {
  checkTeamNameAvailable,
  createBatchTeams,
  createTeam,
  setFieldForTeam,
  setTeamLanguage,
  validateTeamCode,
} from './team-operations.ts';
import { asPlay, type Team } from './teams.ts';

const { player, host, leader, neighbour } = people;

describe.each(stores)('on $store', ({ open }) => {
  let server: Server;
  beforeAll(async () => {
    server = await testServer({ driver: await open() });
    await makeWorld(server);
    const { group } = new TestGame({
      welcome: { kind: 'login', actions: [['changeproperty', { operator: 'sum', value: 5 }, 'points']] },
    });
    await change({ game: group.game, activated: false });
  });
  afterAll(() => server.close());

  const change = (news: Partial<Group>, groupId = 'groupA') =>
    server.run(() => Groups.update(groupId, group => void Object.assign(group, news)));
  const teamOf = (id: string) => server.run(() => Teams.findOne(id)) as Promise<Team>;
  const namesIn = async (groupId: string) =>
    (await server.run(() => Teams.find({ groupId }))).map(({ teamName }) => teamName);
  const make = (teamName: string, more: Record<string, unknown> = {}, who: string = player, groupId = 'groupA') =>
    callAs(server, who, createTeam, groupId, { teamName, teamPIN: '0471', fields: [], ...more }, null, 'en', 14 * 60);

  test('a new team has a game of its own, and the first one opens the group on the day of its players', async () => {
    await change({ groupValidity: 'onetime_until', activated: false });
    const teamId = await make(' Foxes ', { teamPlayerCount: '04', consentGiven: true });
    expect(await teamOf(teamId)).toMatchObject({
      groupId: 'groupA',
      teamName: 'Foxes',
      teamPIN: '0471',
      teamPlayerCount: 4,
      teamLanguage: 'en',
      fields: {},
      properties: [{ _id: 'points' }],
      events: [{ _id: 'welcome' }],
      randomLoginEventsPlaced: false,
    });
    const group = await server.run(() => Groups.findOne('groupA'));
    expect(group).toMatchObject({ activated: true, groupGameDate: dayOf(Date.now() + 14 * 3_600_000) + daySeconds });
    await eventually(async () => expect((await teamOf(teamId)).properties[0]?.value).toBe(5));
    // Nobody is billed for a team that only got its welcome.
    const { created, lastUpdated } = await teamOf(teamId);
    expect(lastUpdated).toBe(created);
  });

  test.each(['2.5', 2.5, '0', '', 'many', -3])('no team has %j players', async teamPlayerCount => {
    await expect(make('Halves', { teamPlayerCount })).rejects.toMatchObject({ code: 400 });
  });

  test.each(['toString', '__proto__', 'x'])('no team speaks %j', async language => {
    await expect(callAs(server, player, setTeamLanguage, 'teamA', language)).rejects.toThrow();
  });

  test('two phones that make the last team at once, or two of one name, get one', async () => {
    // A group that was paid for by its players has as many teams at most.
    const most = (await namesIn('groupA')).length + 1;
    await change({ enforceTeamCount: true, groupTeamCount: undefined, groupPlayerCount: most });
    const outcomes = async (...names: string[]) =>
      (await Promise.allSettled(names.map(name => make(name)))).map(made =>
        made.status === 'fulfilled' ? 'made' : made.reason.code,
      );
    expect((await outcomes('Owls', 'Bears')).sort()).toEqual([304, 'made']);
    await change({ enforceTeamCount: false });
    expect((await outcomes('Otters', 'OTTERS ')).sort()).toEqual([303, 'made']);
    await make('Otters', {}, neighbour, 'otherA');
    const isFree = async () =>
      (await callAs(server, player, checkTeamNameAvailable, 'groupA', ' otters')).available as boolean;
    expect(await isFree()).toBe(false);
    // Teams as earlier versions stored them.
    await server.driver.query(
      `UPDATE "Teams" SET doc = (doc::jsonb - 'comparedName')::json, "k_comparedName" = NULL, version = nextval('versions')`,
    );
    expect(await isFree()).toBe(false);
  });

  test('a locked group gets its teams from its game leader, up to a name that is taken', async () => {
    const batch = (count: string, prefix: string, who: string = host, size = '3') =>
      callAs(server, who, createBatchTeams, 'groupA', prefix, count, size, '', true, true);
    await expect(batch('2', 'Crew')).rejects.toMatchObject({ code: 403 });
    await make('crew2');
    await change({ locked: true });
    await expect(make('Late')).rejects.toMatchObject({ code: 302 });
    await expect(batch('31', 'Crew')).rejects.toMatchObject({ code: 403 });
    await expect(batch('1', 'Crew', host, '-3')).rejects.toMatchObject({ code: 403 });
    await expect(batch('3', 'Crew')).rejects.toMatchObject({ code: 303 });
    expect((await namesIn('groupA')).filter(name => /crew/i.test(name)).sort()).toEqual(['Crew1', 'crew2']);
    const crew = await server.run(() => Teams.findOne({ teamName: 'Crew1' }));
    expect(crew).toMatchObject({ teamPIN: expect.stringMatching(/^\d{4}$/), teamPlayerCount: 3 });
    expect(await server.run(() => AccessCodes.findOne({ teamId: crew?._id ?? '' }))).toMatchObject({
      accessCode: crew?.teamAccessCode,
      groupId: 'groupA',
    });

    await change({ archived: true });
    await expect(batch('1', 'Band')).rejects.toMatchObject({ code: 403 });
    await change({ locked: false });
    await expect(make('Band')).rejects.toMatchObject({ code: 302 });
    await change({ archived: false, locked: true });

    await expect(batch('1', 'Band', leader)).rejects.toMatchObject({
      code: 403,
      details: { text: 'gameleader_settings_batch_team_error_account' },
    });
    await server.run(() => Users.update(leader, user => void Object.assign(user, { createdBy: 'adminA' })));
    await batch('1', 'Band', leader);

    // The group isn't open to a colleague's leader either, but to whoever made it, and to all when the staff did.
    await change({ user: 'colleagueA' });
    await expect(batch('1', 'Choir', leader)).rejects.toMatchObject({ code: 403 });
    await change({ user: leader });
    await batch('1', 'Choir', leader);
    await change({ user: 'root' });
    await batch('1', 'Quartet', leader);
    await change({ user: 'adminA', locked: false });
  });

  test('one phone leads a team at a time, and the lead goes from hand to hand', async () => {
    await change({ groupMainMode: false });
    await server.run(() => Devices.remove({}));
    const earlier = await make('Doves');
    await change({ groupMainMode: true });
    const phone = (deviceId: string) => ({ deviceId, playerName: deviceId.toUpperCase() });
    const teamId = await make('Crows', { currentMain: phone('a') });
    const join = (deviceId: string) =>
      callAs(server, player, validateTeamCode, 'groupA', teamId, '0471', phone(deviceId), true);
    const followers = async (deviceId: string) =>
      (await callAs(server, player, findAllSupportDevices, teamId, deviceId)).map(device => device.deviceId);
    /** The phone that leads by the team's record and by those of the phones: both have to agree. */
    const leading = async () => {
      const phones = await server.run(() => Devices.find({ teamId, main: true }));
      return [(await teamOf(teamId)).currentMain?.deviceId, ...phones.map(({ deviceId }) => deviceId)];
    };
    await join('b');
    await join('b');
    expect([await leading(), await followers('a'), await followers('b')]).toEqual([['a', 'a'], ['b'], []]);

    await callAs(server, player, switchMain, teamId, 'a', phone('stranger'));
    await callAs(server, host, switchMain, teamId, 'outdated', phone('b'));
    expect(await leading()).toEqual(['a', 'a']);
    await callAs(server, player, switchMain, teamId, 'a', phone('b'));
    expect([await leading(), await followers('b')]).toEqual([['b', 'b'], ['a']]);

    await callAs(server, player, logoutDevice, teamId, 'b');
    expect(await leading()).toEqual([undefined]);
    await join('c');
    expect([await leading(), await followers('c')]).toEqual([['c', 'c'], ['a']]);
    // The main phone that left is counted by the team's record.
    const [group, phones] = await server.run(async () => [
      (await Groups.findOne('groupA')) as Group,
      await Devices.find({ teamId }),
    ]);
    expect([phones.length, snapshotOf(group, [], phones).devices.length]).toEqual([3, 1]);
    // Made-up phones run up no bill.
    const crowd = Array.from({ length: 999 }, (_, i) => ({
      _id: `${i}`,
      deviceId: `${i}`,
      teamId,
      groupId: 'groupA',
      created: i,
    }));
    expect(snapshotOf(group, [], crowd).devices).toHaveLength(billedPhones);

    await server.run(() => Devices.insert({ deviceId: 'c', teamId: 'teamB', groupId: 'groupB', created: 1 }));
    await callAs(server, player, setDeviceLanguage, 'c', 'nl');
    const languages = (await server.run(() => Devices.find({ deviceId: 'c' }, { sort: { created: 1 } }))).map(
      ({ deviceLanguage }) => deviceLanguage,
    );
    expect(languages).toEqual([undefined, 'nl']);

    // A team that was made before its group had main devices gets one, too.
    await callAs(server, player, validateTeamCode, 'groupA', earlier, '0471', phone('d'), true);
    expect((await teamOf(earlier)).currentMain?.deviceId).toBe('d');

    // A team from the game leader speaks the language of its first phone, whoever leads it later.
    const planned = dayOf(Date.now()) + 5 * daySeconds;
    await change({ locked: true, activated: false, groupValidity: 'onetime_until', groupGameDate: planned });
    await callAs(server, host, createBatchTeams, 'groupA', 'Wrens', '1', '2', '', true, true);
    await change({ locked: false });
    const groupNow = () => server.run(() => Groups.findOne('groupA'));
    expect(await groupNow()).toMatchObject({ activated: false, groupGameDate: planned });
    const wrens = async () => (await server.run(() => Teams.findOne({ teamName: 'Wrens1' }))) as Team;
    await sleep(300);
    expect((await wrens()).eventSteps).toBeUndefined();
    for (const language of ['nl', 'de']) {
      const { _id, teamAccessCode = '' } = await wrens();
      await callAs(server, player, validateTeamCode, 'groupA', _id, teamAccessCode, null, false, language);
      expect((await wrens()).teamLanguage).toBe('nl');
    }
    // Its game begins with its first phone, and only once; so does the group's day.
    expect(await groupNow()).toMatchObject({ activated: true, groupGameDate: dayOf(Date.now()) + daySeconds });
    await eventually(async () => expect((await wrens()).eventSteps).toHaveLength(1));
    await sleep(300);
    expect((await wrens()).properties[0]?.value).toBe(5);
    // The login trigger alone doesn't count as play.
    expect((await wrens()).lastUpdated).toBe((await wrens()).created);

    // An earlier version noted no logins: a team that has steps keeps its language all the same.
    const { _id: older } = await wrens();
    await server.driver.query('DELETE FROM "team logins" WHERE _id LIKE $1', [`${older}%`]);
    await server.run(() =>
      Teams.update(
        older,
        team => {
          team.eventSteps = [{ eventId: 'triggerA', step: 1, actionId: null }];
        },
        asPlay,
      ),
    );
    const { teamAccessCode = '' } = await wrens();
    await callAs(server, player, validateTeamCode, 'groupA', older, teamAccessCode, null, false, 'de');
    expect((await wrens()).teamLanguage).toBe('nl');

    // A phone that changes the team no longer leads the one before.
    await make('Rooks', { currentMain: phone('c') });
    expect(await leading()).toEqual(['a', 'a']);
    const { lastUpdated } = await teamOf(teamId);
    await make('Jays', { currentMain: phone('a') });
    expect(await leading()).toEqual([undefined]);
    expect((await teamOf(teamId)).lastUpdated).toBe(lastUpdated);
  });

  test('whoever comes back with another phone leads again, once nothing is heard of the one before', async () => {
    await change({ groupMainMode: true });
    const phone = (deviceId: string, playerName: string) => ({ deviceId, playerName });
    const teamId = await make('Larks', { currentMain: phone('lost', 'Ann') });
    const ago = (seconds: number) => Date.now() - seconds * 1000;
    const silentFor = async (play: number, position: number) => {
      const track = { team: teamId, groupId: 'groupA', userId: player, coords: { latitude: 52, longitude: 5 } };
      await server.run(async () => {
        await Teams.update(teamId, team => void Object.assign(team, { lastUpdated: ago(play) }));
        await Devices.updateMany({ teamId, main: true }, main => void Object.assign(main, { created: ago(play) }));
        await Tracks.remove({ team: teamId });
        await inPartition('acme', () => Tracks.insert({ ...track, createdAt: new Date(ago(position)) }));
      });
    };
    for (const [deviceId, name, play, position, leading] of [
      ['b', 'Ann', 5, 90, 'lost'],
      ['c', 'Ann', 90, 5, 'lost'],
      ['d', 'Bob', 90, 90, 'lost'],
      ['e', ' ann', 90, 90, 'e'],
    ] as const) {
      await silentFor(play, position);
      await callAs(server, player, validateTeamCode, 'groupA', teamId, '0471', phone(deviceId, name), true);
      expect((await teamOf(teamId)).currentMain?.deviceId).toBe(leading);
    }
    // The one that has just come leads on. None of this is play, for which the team would be billed.
    await callAs(server, player, validateTeamCode, 'groupA', teamId, '0471', phone('f', 'Ann'), true);
    const { currentMain, lastUpdated } = await teamOf(teamId);
    expect([currentMain?.deviceId, lastUpdated < ago(80)]).toEqual(['e', true]);
    const followers = await callAs(server, player, findAllSupportDevices, teamId, 'e');
    expect(followers.map(({ deviceId }) => deviceId).sort()).toEqual(['b', 'c', 'd', 'f', 'lost']);
  });

  test('players behind one address make no more teams at once than a group can need', async () => {
    for (let i = 0; i < 30; i++) await make(`Ant${i}`, {}, people.strangePlayer, 'groupB');
    await expect(make('Ant30', {}, people.strangePlayer, 'groupB')).rejects.toMatchObject({ code: 429 });
    expect(await namesIn('groupB')).not.toContain('Ant30');

    // In a group that is planned with players each of them may come alone.
    await change({ groupTeamCount: undefined, groupPlayerCount: 20 }, 'groupB');
    for (let i = 30; i < 40; i++) await make(`Ant${i}`, {}, people.strangePlayer, 'groupB');

    // A school plays one game that a visitor has opened, though that is planned for one team.
    await change({ groupTeamCount: 1, groupPlayerCount: undefined, lobbyGroup: true }, 'groupB');
    for (let i = 40; i < 60; i++) await make(`Ant${i}`, {}, people.strangePlayer, 'groupB');
  });

  test('whoever tries PINs is slowed down, for one team after the other', async () => {
    const guess = (code: string | null, teamId = 'teamA', isPIN = true) =>
      callAs(server, player, validateTeamCode, 'groupA', teamId, code, null, isPIN);
    expect([await guess('1234'), await guess('1234', 'teamA', false), await guess(null)]).toEqual([true, false, false]);
    for (let i = 0; i < 19; i++) expect(await guess(`000${i}`)).toBe(false);
    for (let i = 0; i < 25; i++) expect(await guess('1234', 'nobodys')).toBe(false);
    // The team's own second phone waits for a minute, and gets in then.
    let isIn: boolean | undefined;
    const second = guess('1234').then(isRight => {
      isIn = isRight;
    });
    expect(await guess('1234', 'teamA2')).toBe(true);
    const now = performance.now.bind(performance);
    const clock = vi.spyOn(performance, 'now');
    onTestFinished(() => void clock.mockRestore());
    clock.mockImplementation(() => now() + 50_000);
    await sleep(500);
    expect(isIn).toBeUndefined();
    clock.mockImplementation(() => now() + 61_000);
    await second;
    expect(isIn).toBe(true);
  });

  test('who knows a team’s PIN adds what it had not told, and changes nothing that it had', async () => {
    const tell = (field: 'email' | 'phone', value: string) =>
      callAs(server, neighbour, setFieldForTeam, 'strangeA', field, value);
    await expect(tell('phone', '+31 6 1234')).rejects.toMatchObject({ code: 403 });
    await callAs(server, neighbour, validateTeamCode, 'otherA', 'strangeA', '1234', null, true);
    await tell('phone', '+31 6 1234');
    await tell('email', 'thief@b.example');
    await expect(tell('email', 'a@b.example, c@d.example')).rejects.toMatchObject({ code: 422 });
    expect((await teamOf('strangeA')).fields).toEqual({
      email: 'a@team.example',
      hasEmail: true,
      phone: '+31 6 1234',
      hasPhone: true,
    });
  });
});
