import { bindAccounts } from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { allCollections, type Hooks } from '#platform/shared/collection.ts';
import { hasRole, Users } from '#platform/shared/users.ts';
import { type PartitionedDocument, TrovelRoot, withRootPartition } from './partitions.ts';
import { comparedName, hasPlayed } from './play/teams.ts';
import {
  AccessCodes,
  Alerts,
  Answers,
  Devices,
  Games,
  GameTypeEventActions,
  GameTypeEvents,
  GameTypeProperties,
  GameTypes,
  GroupStats,
  Groups,
  Messages,
  Settings,
  Teams,
  Tracks,
} from './registry.ts';

// The operator sees every customer's records, but for the settings. In the operator's partition those are the staff, and
// the programs that make groups for all customers.
bindAccounts(user =>
  user.group === TrovelRoot && !hasRole(user, 'root', 'api') ? { madeIn: TrovelRoot } : (user.group ?? ''),
);

Answers.beforeInsert(answer => {
  answer.createdAt = new Date(serverNow());
});
// A snapshot belongs to its group's customer, whoever takes it.
GroupStats.beforeInsert(snapshot => {
  snapshot._groupId = snapshot.group._groupId;
});

for (const { name, options, hooks } of allCollections()) {
  if (!options.partitioned || name === Settings.name) continue;
  (hooks as Hooks).beforeInsert.push((document: PartitionedDocument) => {
    document._groupId = withRootPartition(document._groupId);
  });
}

// What belongs to a record goes with it.

GameTypes.beforeRemove(async ({ _id: gameTypeId }) => {
  await GameTypeEvents.remove({ gameTypeId });
  await GameTypeEventActions.remove({ gameTypeId });
  await GameTypeProperties.remove({ gameTypeId });
});

Games.beforeRemove(({ _id }) => Groups.remove({ 'game._id': _id }));

Users.alsoIndex('groupId');
Groups.beforeRemove(async ({ _id: groupId }) => {
  // By the group's id: another customer's live group may have taken the name of the accounts meanwhile.
  await Users.remove({ groupId });
  await AccessCodes.remove({ groupId });
  await Teams.remove({ groupId });
  // Where people were and what they wrote has no place without them.
  await Tracks.remove({ groupId });
  await Alerts.remove({ groupId });
  await Messages.remove({ or: [{ 'from.groupId': groupId }, { 'to.groupId': groupId }] });
});

// An action that joins a chain is the next one of the action before it. Chains that are stored whole say so already.
GameTypeEventActions.afterInsert(async actions => {
  const linked = new Set(actions.map(({ nextActions }) => nextActions.default));
  const joining = actions.filter(({ _id, seq }) => seq > 0 && !linked.has(_id));
  if (!joining.length) return;
  const place = (triggerId: string, seq: number) => `${seq} of ${triggerId}`;
  const next = new Map(joining.map(({ _id, gameTypeEventId, seq }) => [place(gameTypeEventId, seq - 1), _id]));
  const before = {
    gameTypeEventId: { in: [...new Set(joining.map(({ gameTypeEventId }) => gameTypeEventId))] },
    seq: { in: [...new Set(joining.map(({ seq }) => seq - 1))] },
  };
  await GameTypeEventActions.updateMany(before, action => {
    const joined = next.get(place(action.gameTypeEventId, action.seq));
    if (joined && action.nextActions?.default !== joined) action.nextActions = { default: joined };
  });
});

Teams.beforeInsert(team => {
  team.comparedName = comparedName(team.teamName);
});
Teams.beforeUpdate((team, before, { dated }) => {
  if (dated) {
    team.lastUpdated = serverNow();
    if (!hasPlayed(before)) team.playsSince = team.lastUpdated;
  }
  team.comparedName = comparedName(team.teamName);
});

// A phone that joins a team again starts a new record.
Devices.beforeInsert(({ deviceId, teamId }) => Devices.remove({ deviceId, teamId }));
