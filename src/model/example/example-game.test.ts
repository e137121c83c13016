/*
 * Plays the example customer's game through the server the way a team would, from the welcome to
 * the end button, and checks the score and the open places on the way. The game's elements first
 * go through the export format, then a real group, player and team are set up for the play itself.
 * Each step relies on the state that the one before it left behind, so the order of the calls is
 * the order of the riddles.
 */
import { expect, test } from 'vitest';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import '../all.server.ts';
import { readExportFile, writeExportFile } from '../content/export-file.ts';
import { gameOfTeam } from '../places/copy-model.ts';
import { happen } from '../play/happenings.server.ts';
import type { AnswerData } from '../play/progress.ts';
import { handleEventTriggered } from '../play/trigger-entry.ts';
import { Games, Groups, Icons, Teams } from '../registry.ts';
import { makeExample } from './example-customer.server.ts';
import { exampleGame } from './example-game.ts';

test('the example can be played to its end at a desk, and would pass as an imported game', async () => {
  const { gameType, ...elements } = exampleGame('author', 1);
  // There is no expectation here: the check is that reading back what was just written doesn't
  // throw.
  readExportFile(
    writeExportFile({
      gameType,
      gameTypeProperties: elements.properties,
      gameTypeEvents: elements.triggers,
      gameTypeEventActions: elements.actions,
      icons: [],
    }),
  );

  const server = await testServer();
  await server.run(makeExample);
  const [group, player] = await server.run(async () => {
    expect(await Icons.count()).toBe(5);
    const [found] = await Groups.find({});
    return [found, found && (await Users.findOne({ groupId: found._id, username: found.groupName }))] as const;
  });
  if (!group || !player) throw new Error('The example has no group.');
  const dated = { created: 1, lastUpdated: 1 };
  await server.run(() =>
    Teams.insert({
      _id: 'alpha',
      groupId: group._id,
      teamName: 'Alpha',
      teamLanguage: 'en',
      ...gameOfTeam(group),
      ...dated,
    }),
  );
  // The welcome hangs on a login, which nobody does here, so it is fired directly.
  await server.run(() => happen(group._id, 'alpha', { what: 'trigger fires', eventId: 'exampleWelcome' }));

  // Without data a call only opens the trigger; a second call brings the answer or the
  // confirmation.
  const play = (trigger: string, data?: AnswerData) =>
    callAs(server, player._id, handleEventTriggered, group._id, 'alpha', trigger, data ?? null, null, null, false);
  const team = () => server.run(() => Teams.findOne('alpha'));
  const score = async () => (await team())?.properties[0]?.value;
  const confirm = { confirm: true } as const;

  await play('exampleWelcome', confirm);
  await play('exampleTree');
  await play('exampleTree', { answer: 'A' });
  expect(await score()).toBe(0);
  await play('exampleTree', { answer: 'C' });
  expect(await score()).toBe(10);
  await play('exampleHint');
  await play('exampleHint', confirm);
  await play('examplePond');
  await play('examplePond', { answer: ' the rivr ' });
  // 10 for the tree less 2 for the hint; the answer before this line earned nothing.
  expect(await score()).toBe(8);
  await play('examplePond', { answer: 'rivr' });
  await play('exampleBridge');
  await play('exampleBridge', confirm);
  await play('exampleKnock');
  // 8, then 10 for the pond, 5 for the bridge and 20 inside the shed. A kettle that had boiled
  // would leave 38.
  expect(await score()).toBe(43);
  expect((await team())?.events.find(event => event._id === 'exampleFinish')?.genericProperties.eventActive).toBe(true);
  await play('exampleFinish');
  const places = (await team())?.events.filter(event => event.eventType === 'latlng');
  expect(places?.map(event => event.genericProperties.eventActive)).toEqual([false, false, false]);

  // Whoever removes the example game doesn't find another one at the next start.
  await server.run(() => Games.remove({}));
  // No game is left, so only the check for earlier customers can stop a second example.
  await server.run(makeExample);
  expect(await server.run(() => Games.count())).toBe(0);
  await server.close();
});
