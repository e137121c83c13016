import { commitAlone } from '#platform/shared/server-step.ts';
import { read, write } from '#platform/shared/wire.ts';
import { transaction as together } from './binding.ts';
import { recordCall, recordedAnswer } from './call-records.ts';
import { serverRunning } from './running.ts';

/** How far a call of steps has come. */
export interface CallSteps {
  /** The call's id and its caller's. */
  readonly callKey: string;
  /** The call was sent before, and may have done some of its steps then. */
  readonly isRepeated: boolean;
  /** How many ids were drawn, by collection. */
  readonly drawn: Map<string, number>;
  count: number;
  /** Another step runs. Steps side by side would be numbered by chance. */
  isBusy?: boolean;
  /** All steps were carried out before: tests say so, and one that runs again is a fault. */
  readonly isOver?: boolean;
  /** Lets others go on when the call has taken long. */
  readonly pause?: () => Promise<void>;
}

/**
 * Each step is recorded with what it changed, or found. A call that comes again, because its server died or its line broke,
 * takes what its first run did as done, and goes on from there. Whatever such a call stores outside a step is one by itself.
 */
commitAlone.serve(async work => {
  const { transaction, steps } = serverRunning();
  if (transaction || !steps) return together(work);
  if (steps.isBusy) throw new Error('The steps of a call come one after the other.');
  steps.isBusy = true;
  try {
    return await runStep(steps, work);
  } finally {
    steps.isBusy = false;
  }
});

async function runStep(steps: CallSteps, work: () => Promise<unknown>): Promise<unknown> {
  const { server, partition, userId, newId } = serverRunning();
  const stepKey = `${steps.callKey}/${steps.count++}`;
  const takeOver = async () => {
    const record = await recordedAnswer(server, stepKey);
    if (record === undefined) return undefined;
    const [answer, drawn] = read(record) as [unknown, [string, number][]];
    for (const [collection, count] of drawn) steps.drawn.set(collection, count);
    return { answer };
  };
  const earlier = steps.isRepeated && (await takeOver());
  if (earlier) return earlier.answer;
  if (steps.isOver) throw new Error('A call that was over did more when it came again.');
  const recorded = async () => {
    const answer = await work();
    // A step that only asked is recorded, too: the next steps depend on its answer.
    await serverRunning().transaction?.writing();
    return answer;
  };
  try {
    return await server.transaction(
      recorded,
      { partition, userId, newId },
      { last: answer => recordCall(stepKey, write([answer, [...steps.drawn]])) },
    );
  } catch (error) {
    // The first run of the call still goes on elsewhere, and was quicker: that has stopped this one.
    const other = await takeOver();
    if (!other) throw error;
    return other.answer;
  }
}
