import { setTimeout as sleep } from 'node:timers/promises';
import { afterCommit } from '#platform/server/binding.ts';
import { cancelJob, job } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { askOutside } from '#platform/server/outside.ts';
import type { Group } from '../places/groups.ts';
import { alertTeam } from './alerts.server.ts';
import { Answers } from './answers.ts';
import { appoint } from './appointments.ts';
import { messageFor } from './engine/messages.ts';
import { changeTeam } from './engine/team-changes.ts';
import type { Effect, Receiver } from './engine/turn.ts';
import { LiveLogItems } from './live-log.ts';
import { sendMessage } from './message-operations.ts';
import { mailScores } from './scores-mail.ts';
import { type Team, Teams } from './teams.ts';

const webhook = job<string>(
  'webhook',
  async url => {
    const { ok, status } = await askOutside(url, { timeoutSeconds: 10 });
    if (!ok) throw new Error(`${new URL(url).host} answered ${status}`);
  },
  { outside: true, attempts: 3 },
);

const scoresMail = job<Parameters<typeof mailScores>>('scores mail', args => mailScores(...args), {
  outside: true,
  attempts: 10,
});

/** Does what the engine lists. `held` are the teams that it changed itself. */
export async function carryOut(effects: readonly Effect[], group: Group, held: readonly string[]): Promise<void> {
  const changes = effects.flatMap(effect => (effect.do === 'change other teams' ? effect.change : []));
  const further: Effect[] = [];
  if (changes.length) {
    const others = { groupId: group._id, and: held.map(_id => ({ _id: { not: _id } })) };
    await Teams.updateMany(others, team => {
      for (const change of changes) further.push(...changeTeam(team, change));
    });
  }
  for (const effect of [...effects, ...further]) await carryOutOne(effect, group);
}

async function receivers({ _id }: Group, to: Receiver): Promise<Pick<Team, '_id' | 'teamLanguage'>[]> {
  return Teams.find(to === 'every team' ? { groupId: _id } : { _id: to }, { fields: ['teamLanguage'] });
}

async function carryOutOne(effect: Effect, group: Group): Promise<void> {
  const { _id: groupId, _groupId } = group;
  switch (effect.do) {
    case 'keep answer':
      await Answers.insert({ ...effect.answer, _groupId });
      return;
    case 'log step':
      await LiveLogItems.insert({ ...effect.item, _groupId });
      return;
    case 'alert':
      for (const { _id } of await receivers(group, effect.to)) {
        if (effect.delay) afterCommit(() => sleep(effect.delay).then(() => alertTeam(effect.content, _id, groupId)));
        else await alertTeam(effect.content, _id, groupId);
      }
      return;
    case 'send message':
      for (const team of await receivers(group, effect.to)) {
        await sendMessage(group, messageFor(team, effect.settings), 'host', { teamId: team._id, groupId });
      }
      return;
    case 'schedule':
      return appoint(groupId, effect);
    case 'cancel':
      await cancelJob(effect.job);
      return;
    case 'call webhook':
      return webhook.soon(effect.url);
    case 'mail scores':
      return scoresMail.soon([groupId, effect.teamId, effect.language, effect.address]);
    case 'note':
      return log(effect.message, { groupId, ...effect.details });
    case 'change other teams':
  }
}
