import { job } from '#platform/server/jobs.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { outsidePartitions, transaction } from '#platform/server/partitions-and-locks.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import { GameTypes } from '../content/game-types.ts';
import { isOfOthers } from '../content/own-receivers.ts';
import { homeOf } from '../partitions.ts';
import { lockGroup } from './group-lock.ts';
import { Groups } from './groups.ts';
import { Games } from './locations.ts';

const drop = ({ genericProperties }: { genericProperties: GameTypeSettings }) => {
  delete genericProperties.gameTypeSendScoresBcc;
  delete genericProperties.gameTypeSendScoresToAddress;
};

/** Takes addresses from Locations, and their groups, that earlier versions copied there from another customer's game. */
const dropForeignReceivers = job(
  'foreign receivers',
  () =>
    outsidePartitions(async () => {
      const types = new Map((await GameTypes.find({}, { fields: ['_groupId'] })).map(type => [type._id, type]));
      const locations = oneByOne(Games, {}, { fields: ['gameTypeId', '_groupId'], limit: 100 });
      for await (const location of locations) {
        const source = types.get(location.gameTypeId);
        if (!source || !isOfOthers(source, homeOf(location))) continue;
        await Games.update(location._id, drop);
        const open = { 'game._id': location._id, archived: { not: true } } as const;
        for (const { _id: groupId } of await Groups.find(open, { fields: ['groupName'] })) {
          await transaction(async () => {
            await lockGroup(groupId);
            await Groups.update(groupId, ({ game }) => drop(game));
          });
        }
      }
    }),
  { outside: 'database' },
);

export const findForeignReceivers = (): Promise<void> => dropForeignReceivers.soon(undefined);
