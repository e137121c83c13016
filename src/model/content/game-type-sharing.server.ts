import { outsidePartitions, partitionOf, removeFromPartition } from '#platform/server/partitions-and-locks.ts';
import { isSame } from '#platform/shared/changes.ts';
import type { Draft } from '#platform/shared/documents.ts';
import { Themes } from '../office/themes.ts';
import { homeOf, type PartitionedDocument, partitionsOf, TrovelRoot } from '../partitions.ts';
import { Games, GameTypeEventActions, GameTypeEvents, GameTypeProperties, GameTypes, Groups } from '../registry.ts';
import { shareGameType, shareNewGameType } from './game-type-operations.ts';
import type { GameType } from './game-types.ts';

/** The partitions of the accounts; those that are gone have none. */
async function partitionsOfAll(userIds: readonly string[] = []): Promise<string[]> {
  return (await Promise.all(userIds.map(partitionOf))).filter(partition => partition);
}

/** Changes who sees a document. */
const openTo =
  (joining: readonly string[], leaving: readonly string[] = []) =>
  (document: Draft<PartitionedDocument>): void => {
    const before = partitionsOf(document);
    const after = [...new Set([...before, ...joining])].filter(partition => !leaving.includes(partition));
    if (!isSame(before, after)) document._groupId = after;
  };

shareNewGameType.serve(async (gameTypeId, userIds) => {
  const joining = await partitionsOfAll(userIds);
  if (joining.length) await GameTypes.update(gameTypeId, openTo(joining));
});

/** A customer whose game the staff dress in a theme of the operator's sees it like any other. */
async function openOwnTheme({ _groupId, genericProperties }: GameType): Promise<void> {
  const home = homeOf({ _groupId });
  const theme = await Themes.findOne(genericProperties.gameTypeTheme ?? '');
  if (home && theme && homeOf(theme) === TrovelRoot) await Themes.update(theme._id, openTo([home]));
}

shareGameType.serve((gameTypeId, { userIds, themeId: themeBefore }) =>
  outsidePartitions(async () => {
    const after = await GameTypes.findOne(gameTypeId);
    if (!after) return;
    await openOwnTheme(after);
    const shared = await partitionsOfAll(after.gameTypePublicUsers);
    const sharedBefore = await partitionsOfAll(userIds);
    if (!shared.length && !sharedBefore.length) return;

    // Several accounts may belong to one partition, and some to the one whose game it is.
    const staying = new Set([TrovelRoot, homeOf(after), ...shared]);
    const leaving = sharedBefore.filter(partition => !staying.has(partition));
    const change = openTo(shared, leaving);
    await GameTypes.update(gameTypeId, change);
    // All elements are shared each time: some were added since the last save.
    await GameTypeProperties.updateMany({ gameTypeId }, change);
    await GameTypeEvents.updateMany({ gameTypeId }, change);
    await GameTypeEventActions.updateMany({ gameTypeId }, change);

    const { gameTypeTheme: theme } = after.genericProperties;
    if (theme) await Themes.update(theme, openTo(shared));
    if (!themeBefore) return;
    for (const partition of theme === themeBefore ? leaving : sharedBefore) {
      if (!(await showsTheme(partition, themeBefore))) await removeFromPartition(Themes, themeBefore, partition);
    }
  }),
);

/** Whether the partition needs the theme: it was made there, or something there is dressed in it. */
async function showsTheme(partition: string, themeId: string): Promise<boolean> {
  const theme = await Themes.findOne(themeId);
  if (partition === TrovelRoot || (theme && homeOf(theme) === partition)) return true;
  const there = { _groupId: { has: partition } };
  const dressed = { ...there, 'genericProperties.gameTypeTheme': themeId };
  return (
    (await GameTypes.count(dressed)) > 0 ||
    (await Games.count(dressed)) > 0 ||
    (await Groups.count({ ...there, 'game.genericProperties.gameTypeTheme': themeId })) > 0
  );
}
