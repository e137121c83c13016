import { globals } from '#core/globals.ts';
import { trimMarked } from '#core/inline-marks.ts';
import { alertTeam } from './alerts.server.ts';
import { Messages } from './messages.ts';

Messages.afterInsert(async messages => {
  for (const { _id, type, silent, message, to } of messages) {
    if (type !== 'HostToTeam' || silent || to === 'host') continue;
    const notice = { code: globals.GAMELEADER_MESSAGE, message: trimMarked(message, 60) };
    await alertTeam({ ...notice, link: 'open-messages', linkId: _id }, to.teamId, to.groupId);
  }
});
