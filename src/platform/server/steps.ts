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
  /** The ids that were drawn, by collection. */
  readonly drawn: Map<string, number>;
  count: number;
  /** Lets others go on when the call has taken long. */
  readonly pause?: () => Promise<void>;
}

/**
 * Each step is recorded with what it changed. A call that comes again, because its server died or its line broke, takes
 * what its first run did as done, and goes on from there.
 */
commitAlone.serve(async work => {
  const { transaction, server, partition, userId, newId, steps } = serverRunning();
  if (transaction || !steps) return together(work);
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
  try {
    return await server.transaction(
      work,
      { partition, userId, newId },
      { last: answer => recordCall(stepKey, write([answer, [...steps.drawn]])) },
    );
  } catch (error) {
    // The first run still goes on elsewhere, and was quicker: that is what stopped this one.
    const other = await takeOver();
    if (!other) throw error;
    return other.answer;
  }
});
