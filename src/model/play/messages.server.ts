import { globals } from '#core/globals.ts';
import { serverRunning } from '#platform/server/running.ts';
import { alertTeam } from './alerts.server.ts';
import { restOfWriter } from './message-operations.ts';
import { markupOf } from './message-text.ts';
import { Messages } from './messages.ts';

restOfWriter.serve((login, letters) => serverRunning().server.pace.restOfWriter(login, letters));

Messages.afterInsert(async messages => {
  for (const message of messages) {
    const { _id, type, silent, to } = message;
    if (type !== 'HostToTeam' || silent || to === 'host') continue;
    const notice = { code: globals.GAMELEADER_MESSAGE, message: markupOf(message, 60) };
    await alertTeam({ ...notice, link: 'open-messages', linkId: _id }, to.teamId, to.groupId);
  }
});
