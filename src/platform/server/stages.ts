import { commitAlone } from '#platform/shared/server-work.ts';
import { read, write } from '#platform/shared/wire.ts';
import { recordCall, recordedAnswer } from './call-records.ts';
import { transaction as together } from './partitions-and-locks.ts';
import { serverRunning } from './running.ts';

/** How far a call of stages has come. */
export interface CallStages {
  /** The call's id and its caller's. */
  readonly callKey: string;
  /** The call was sent before, and may have done some of its stages then. */
  readonly isRepeated: boolean;
  /** How many ids were drawn, by collection. */
  readonly drawn: Map<string, number>;
  count: number;
  /** Another stage runs. Stages side by side would be numbered by chance. */
  isBusy?: boolean;
  /** All stages were carried out before: tests say so, and one that runs again is a fault. */
  readonly isOver?: boolean;
  /** Lets others go on when the call has taken long. */
  readonly pause?: () => Promise<void>;
}

/**
 * Each stage is recorded with what it changed, or found. A call that comes again, because its server died or its line broke,
 * takes what its first run did as done, and goes on from there. Whatever such a call stores outside a stage is one by itself.
 */
commitAlone.serve(async work => {
  const { transaction, stages } = serverRunning();
  if (transaction || !stages) return together(work);
  if (stages.isBusy) throw new Error('The stages of a call come one after the other.');
  stages.isBusy = true;
  try {
    return await runStage(stages, work);
  } finally {
    stages.isBusy = false;
  }
});

async function runStage(stages: CallStages, work: () => Promise<unknown>): Promise<unknown> {
  const { server, partition, userId, newId } = serverRunning();
  const stageKey = `${stages.callKey}/${stages.count++}`;
  const takeOver = async () => {
    const record = await recordedAnswer(server, stageKey);
    if (record === undefined) return undefined;
    const [answer, drawn] = read(record) as [unknown, [string, number][]];
    for (const [collection, count] of drawn) stages.drawn.set(collection, count);
    return { answer };
  };
  const earlier = stages.isRepeated && (await takeOver());
  if (earlier) return earlier.answer;
  if (stages.isOver) throw new Error('A call that was over did more when it came again.');
  const recorded = async () => {
    const answer = await work();
    // A stage that only asked is recorded, too: the next stages depend on its answer.
    await serverRunning().transaction?.writing();
    return answer;
  };
  try {
    return await server.transaction(
      recorded,
      { partition, userId, newId },
      { last: answer => recordCall(stageKey, write([answer, [...stages.drawn]])) },
    );
  } catch (error) {
    // The first run of the call still goes on elsewhere, and was quicker: that has stopped this one.
    const other = await takeOver();
    if (!other) throw error;
    return other.answer;
  }
}
