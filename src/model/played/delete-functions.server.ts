import { requireRole } from '../access.ts';
import { archiveGame, archiveGroup } from './archiving.server.ts';
import * as operations from './archiving.ts';
import { cleanupGames, cleanupGroups } from './clean-up.server.ts';
import { interimGroupStats } from './month-snapshots.server.ts';
import { archiveAnswers, archiveLogs } from './played-records.server.ts';

/** What happens to groups and Locations after they were played. */
export const DeleteFunctions = {
  archiveGroup,
  archiveGame,
  archiveLogs,
  archiveAnswers,
  interimGroupStats,
  cleanupGroups,
  cleanupGames,
};

operations.archiveGroup.serve(async (call, groupId) => {
  await requireRole(call, ['root', 'admin'], 403, 'archiveGroup - Unauthorized');
  return DeleteFunctions.archiveGroup(groupId);
});

operations.removeGame.serve(async (call, gameId) => {
  await requireRole(call, ['root', 'admin'], 403, 'removeGame - Unauthorized');
  await DeleteFunctions.archiveGame(gameId);
});
