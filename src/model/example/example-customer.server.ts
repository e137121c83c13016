import { writeAccessLink } from '#core/login-code.ts';
import { createAccount } from '#platform/server/accounts/records.ts';
import { inPartition, lock, transaction } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import type { Server } from '#platform/server/server.ts';
import { serverPart } from '#platform/server/server-parts.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { Users } from '#platform/shared/users.ts';
import { gameOfType } from '../places/copy-model.ts';
import { today, writeGameDay } from '../places/game-day.ts';
import { createGroup } from '../places/group-creation.server.ts';
import { hadCustomers, newPartition } from '../places/partition-ids.server.ts';
import {
  Games,
  GameTypeEventActions,
  GameTypeEvents,
  GameTypeProperties,
  GameTypes,
  Groups,
  Icons,
} from '../registry.ts';
// The operator's own account comes first.
import '../first-start.server.ts';
import { centre, exampleGame, iconId, icons, placeOf } from './example-game.ts';

declare module '#platform/shared/settings.ts' {
  interface PrivateSettings {
    /** False: an empty database gets no example customer with a game to try. */
    EXAMPLE_GAME?: boolean;
  }
}

const gameId = 'exampleLocation';
const groupName = 'Example group';

/** Gives a database that never had a customer one with a small game, placed and open today. It may be removed for good. */
export async function makeExample(): Promise<void> {
  await transaction(async () => {
    await lock('example customer');
    if ((await hadCustomers()) || (await Games.count())) return;
    const partition = await newPartition('Example Tours');
    await inPartition(partition, async () => {
      // Nobody needs to sign in as this customer: the staff see everything of it, and can give it a new password.
      const user = await createAccount({ username: `example-${randomId(5)}`, roles: [{ role: 'admin' }] });
      const now = serverNow();
      const { gameType, properties, triggers, actions } = exampleGame(user, now);
      for (const name of icons) {
        const url = `/images/example/${name}.svg`;
        await Icons.insert({ _id: iconId(name), url, size: [48, 48], gameTypeIds: [gameType._id] });
      }
      await GameTypes.insert(gameType);
      await GameTypeProperties.insertMany(properties);
      await GameTypeEvents.insertMany(triggers);
      await GameTypeEventActions.insertMany(actions);
      const copy = gameOfType(gameType, { properties, triggers, actions });
      await Games.insert({
        ...copy,
        _id: gameId,
        gameName: gameType.gameTypeName,
        gameDescription: gameType.gameTypeDescription,
        gameCenterLatLng: centre,
        events: copy.events.map(trigger => ({ ...trigger, latlng: placeOf(trigger._id) })),
        user,
        created: now,
        lastUpdated: now,
      });
      const creator = await Users.findOne(user);
      if (!creator) throw new Error('The example customer has no account.');
      await createGroup(creator, {
        gameId,
        groupName,
        groupGameDate: writeGameDay(today()),
        groupTeamCount: 50,
        groupLanguages: gameType.genericProperties.gameTypeLanguages,
        groupIsTest: true,
      });
    });
  });
}

/** The players' way into the example on this server, as long as it can be played. */
export async function exampleAddress(server: Server, site: string): Promise<string | undefined> {
  const group = await server.run(() => Groups.findOne({ 'game._id': gameId, groupName, archived: { not: true } }));
  return group && writeAccessLink(site, group.groupAccessCode);
}

serverPart({
  name: 'example customer',
  async start() {
    if (serverRunning().server.settings.private.EXAMPLE_GAME !== false) await makeExample();
  },
});
