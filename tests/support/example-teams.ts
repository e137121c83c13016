import { makeExample } from '#model/example/example-customer.server.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import { Groups, Teams } from '#model/registry.ts';
import type { Server } from '#platform/server/server.ts';
import { Users } from '#platform/shared/users.ts';

/** The example game with teams that have not begun yet, and the login of their phones. */
export const exampleTeams = (server: Server, ...names: string[]): Promise<{ userId: string; groupId: string }> =>
  server.run(async () => {
    await makeExample();
    const group = await Groups.findOne({});
    const player = await Users.findOne({ groupId: group?._id, username: group?.groupName });
    if (!group || !player) throw new Error('The example has no group.');
    const dated = { created: 1, lastUpdated: 1 };
    for (const teamName of names) {
      const _id = teamName.toLowerCase();
      await Teams.insert({ _id, groupId: group._id, teamName, teamLanguage: 'en', ...gameOfTeam(group), ...dated });
    }
    return { userId: player._id, groupId: group._id };
  });
