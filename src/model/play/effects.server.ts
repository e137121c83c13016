import { setTimeout as sleep } from 'node:timers/promises';
import { eachDay, oneHappening } from '#allowances.ts';
import { trimString } from '#core/texts.ts';
import type { JobRun } from '#platform/server/job-kinds.ts';
import { cancelJob, job } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { askOutside, Unanswered } from '#platform/server/outside.ts';
import { afterCommit, inPartition } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { derivedId } from '#platform/shared/derived-ids.ts';
import { countToday, isWrittenDown, whoUses } from '../office/daily-use.server.ts';
import { customerOf } from '../partitions.ts';
import { lockOfGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { alertTeam } from './alerts.server.ts';
import { Answers } from './answers.ts';
import { appoint } from './appointments.ts';
import { changeStored, type TeamChange } from './engine/team-changes.ts';
import type { Effect } from './engine/turn.ts';
import { type LiveLogItem, LiveLogItems } from './live-log.ts';
import { mailScores, type ScoresReceiver } from './scores-mail.ts';
import { type Team, Teams } from './teams.ts';
import { receivers, sendMessages } from './trigger-messages.server.ts';

interface WebCall extends Partial<Pick<LiveLogItem, 'groupId' | 'teamId' | 'eventId' | '_groupId'>> {
  url: string;
}

const webCalls = { outside: 'webhooks', attempts: 3 } as const;

/** Calls an author's address. One that can't be called in the end stands in the live log: nobody else would tell. */
async function callAddress({ url, ...of }: WebCall, { attempt }: JobRun) {
  const { host } = new URL(url);
  const answer = await askOutside(url, { timeoutSeconds: 30 }).catch((error: Error) => error);
  if ('ok' in answer && answer.ok) return undefined;
  // A slow site has taken the call: with another one it would do everything again.
  const isTaken = answer instanceof Unanswered;
  const reason =
    'ok' in answer ? `${host} answered ${answer.status}` : isTaken ? answer.message : `${host} can’t be reached`;
  if (attempt < webCalls.attempts && !isTaken) throw new Error(reason, { cause: answer });
  const { groupId, teamId, eventId } = of;
  return async () => {
    if (groupId && teamId && eventId && isWrittenDown(groupId))
      await LiveLogItems.insert(warning({ ...of, groupId, teamId, eventId }, `The web call failed: ${reason}`));
  };
}

const webCall = job<WebCall>('web call', callAddress, webCalls);
// Servers of the release before make such jobs, and would fail at the others.
job<string>('webhook', (url, run) => callAddress({ url }, run), webCalls);

/** A line of the live log about what the team's trigger couldn't do. */
const warning = <Of extends Pick<WebCall, 'groupId' | 'teamId' | 'eventId'>>(of: Of, message: string) => ({
  ...of,
  createdAt: new Date(serverNow()),
  chainIndex: 0,
  validateStepResult: { success: false, type: 'warning' as const, message, display: true },
});

/** Ends when all works have ended, also after a failure: none may go on in a transaction that is rolled back. */
export async function together(works: readonly unknown[]): Promise<void> {
  for (const result of await Promise.allSettled(works)) if (result.status === 'rejected') throw result.reason;
}

/** The lines that the live log keeps of one happening. */
function logged(effects: readonly Effect[], { _groupId }: Group) {
  const items = effects.flatMap(effect => (effect.do === 'log step' ? effect.item : [])).slice(0, oneHappening.lines);
  let left = oneHappening.logged;
  return items.flatMap(item => {
    const result = item.validateStepResult;
    const line = { ...item, validateStepResult: { ...result, message: trimString(result.message, oneHappening.line) } };
    const length = JSON.stringify(line).length;
    if (length > left) return [];
    left -= length;
    return { ...line, _groupId };
  });
}

/**
 * Takes out web calls for which a new customer has no room today: nobody registers to flood somebody's site from here. The
 * live log says so.
 */
async function withinDay(effects: readonly Effect[], group: Group): Promise<readonly Effect[]> {
  const calls = effects.filter(effect => effect.do === 'call webhook');
  const [first] = calls;
  if (!first) return effects;
  const { name, isStranger } = await whoUses(customerOf(group));
  if (!isStranger || (await countToday(`web calls of ${name}`, calls.length)) <= eachDay.webCallsOfStrangers) {
    return effects;
  }
  const { teamId, eventId } = first;
  const message = 'New customers have no more web calls today: this one was left out';
  return [
    { do: 'log step', item: warning({ groupId: group._id, teamId, eventId }, message) },
    ...effects.filter(effect => effect.do !== 'call webhook'),
  ];
}

/** Carries out the effects that the engine lists. `held` are the teams that it had at hand, as it left them. */
export async function applyEffects(listed: readonly Effect[], group: Group, held: readonly Team[]): Promise<void> {
  const changes = listed.flatMap(effect => (effect.do === 'change other teams' ? effect.change : []));
  const others = changes.length
    ? await changeOthers(
        group,
        changes,
        held.map(({ _id }) => _id),
      )
    : [];
  const effects = await withinDay([...listed, ...others], group);
  const { _groupId } = group;
  // Each note gets one line in the server's log, however often it came up.
  const notes = new Map(effects.flatMap(effect => (effect.do === 'note' ? [[effect.message, effect.details]] : [])));
  for (const [message, details] of notes) log(message, { groupId: group._id, ...details });
  const independent = effects.filter(isIndependent);
  await together([
    ...(isWrittenDown(group._id)
      ? [
          Answers.insertMany(
            effects.flatMap(effect => (effect.do === 'keep answer' ? { ...effect.answer, _groupId } : [])),
          ),
          LiveLogItems.insertMany(logged(effects, group)),
        ]
      : []),
    sendMessages(effects, group, held),
    inPartition(customerOf(group), () => mailAllScores(group._id, effects)),
    ...independent.map(effect => carryOutOne(effect, group, held)),
    inOrder(
      effects.filter(effect => !isIndependent(effect)),
      effect => carryOutOne(effect, group, held),
    ),
  ]);
}

async function mailAllScores(groupId: string, effects: readonly Effect[]): Promise<void> {
  const receivers = new Map<string | undefined, ScoresReceiver[]>();
  for (const effect of effects) {
    if (effect.do !== 'mail scores' && effect.do !== 'put off scores') continue;
    const together = receivers.get(effect.firing) ?? [];
    receivers.set(effect.firing, together);
    if (effect.do === 'put off scores') continue;
    together.push({ teamId: effect.teamId, language: effect.language, addresses: effect.address });
  }
  await inOrder([...receivers], ([firing, together]) => mailScores(groupId, together, firing));
}

/** Whether an effect can happen beside others. Jobs, and alerts that open at once, replace earlier ones. */
const isIndependent = (effect: Effect): boolean => effect.do === 'alert' && !effect.content.openDirect;

async function inOrder<T>(items: readonly T[], work: (item: T) => Promise<void>): Promise<void> {
  for (const item of items) await work(item);
}

/**
 * Changes all teams but those that the engine had at hand, and gives what else is to do for them. Of a game that visitors
 * enter for years, or whose triggers are full of texts, the latest teams come first and the others a moment later.
 */
async function changeOthers(
  group: Group,
  changes: readonly TeamChange[],
  except: readonly string[],
  before?: number,
): Promise<Effect[]> {
  const { _id: groupId } = group;
  const letters = before === undefined ? oneHappening.ofTeams : oneHappening.ofEarlierTeams;
  const atOnce = Math.ceil(letters / JSON.stringify(group.game.events).length);
  const and = except.map(_id => ({ _id: { not: _id } }));
  const others = { groupId, and, ...(before !== undefined && { created: { lt: before } }) };
  const isTooMuch = (await Teams.count(others)) > atOnce;
  const latest = isTooMuch
    ? await Teams.find(others, { fields: ['created'], sort: { created: -1 }, limit: atOnce })
    : [];
  const since = latest.at(-1)?.created;
  if (since !== undefined) {
    // The same change, made again before it has reached them all, begins anew: it needn't reach them twice.
    const name = `earlier teams ${derivedId(groupId, JSON.stringify(changes))}`;
    await changeEarlier.schedule(name, new Date(serverNow()), { groupId, changes, except, before: since });
  }
  const further = new Map<string, Effect[]>();
  await Teams.updateMany(
    since === undefined ? others : { ...others, created: { gte: since, ...(before !== undefined && { lt: before }) } },
    team => {
      const ofTeam = changes.flatMap(change => changeStored(team, change));
      further.set(team._id, ofTeam);
    },
  );
  return [...further.values()].flat();
}

interface EarlierTeams {
  groupId: string;
  changes: readonly TeamChange[];
  except: readonly string[];
  before: number;
}

const changeEarlier = job<EarlierTeams>(
  'change earlier teams',
  async ({ groupId, changes, except, before }) => {
    const group = await Groups.findOne({ _id: groupId, archived: { not: true } });
    if (!group) return;
    const { pace } = serverRunning().server;
    const { end } = pace.measure();
    await applyEffects(await changeOthers(group, changes, except, before), group, []);
    pace.timerEnded(groupId, customerOf(group), end());
  },
  { lock: ({ groupId }) => lockOfGroup(groupId) },
);

async function carryOutOne(effect: Effect, group: Group, held: readonly Team[]): Promise<void> {
  const { _id: groupId } = group;
  // Customers share the time of jobs, so each job tells whose it is.
  const forCustomer = (work: () => Promise<void>) => inPartition(customerOf(group), work);

  switch (effect.do) {
    case 'alert':
      return inOrder(await receivers(effect.to, groupId, held), async ({ _id }) => {
        if (effect.delay) afterCommit(() => sleep(effect.delay).then(() => alertTeam(effect.content, _id, groupId)));
        else await alertTeam(effect.content, _id, groupId);
      });
    case 'judge answer': {
      const { groupId: ofGroup, teamId, actionId, answer, correct } = effect.answer;
      const isKept = await Answers.update({ groupId: ofGroup, teamId, actionId, answer, correct: null }, kept => {
        kept.correct = correct;
        return true;
      });
      if (!isKept && isWrittenDown(ofGroup)) await Answers.insert({ ...effect.answer, _groupId: group._groupId });
      return;
    }
    case 'schedule':
      return forCustomer(() => appoint(groupId, effect));
    case 'cancel':
      await cancelJob(effect.job);
      return;
    case 'call webhook':
      return forCustomer(() => {
        const { url, teamId, eventId } = effect;
        return webCall.soon({ url, groupId, teamId, eventId, _groupId: group._groupId });
      });
    // This effect is carried out for all together.
    case 'change other teams':
    case 'keep answer':
    case 'log step':
    case 'mail scores':
    case 'note':
    case 'put off scores':
    case 'send message':
  }
}
