import { Failure } from '#platform/shared/failures.ts';
import { type Call, type Operation, operationNamed, parseArguments } from '#platform/shared/operation.ts';
import type { ClientFrame } from '#platform/shared/protocol.ts';
import { write } from '#platform/shared/wire.ts';
import { recordCall, recordedAnswer, recordKey } from './call-records.ts';
import type { Connection } from './connection.ts';
import { Frame } from './live/result.ts';
import { log, logFault } from './log.ts';
import type { Server } from './server.ts';
import './steps.ts';
import { brokenIndex } from './store/driver.ts';

type CallFrame = ClientFrame & { kind: 'call' };

/** Who calls from where: enough to carry out a call as a client would. */
export interface Caller {
  userId: string | null;
  address: string;
  login?: string;
}

/** Running calls that let the next one start: nothing waits for them either when they come again. */
const outOfLine = new Set<string>();

/** A call is its caller's own: another one's id of the same letters is another call. */
const placeOf = (userId: string | null, id: string) => `${userId}/${id}`;

/** Carries out a call and answers it. The promise ends when the connection's next call may start. */
export function answerCall(connection: Connection, frame: CallFrame): Promise<void> {
  const operation = operationNamed(frame.operation);
  return new Promise((startNext, fail) => {
    if (operation?.options.letsNextStart) startNext();
    answer(connection, operation, frame, startNext).then(startNext, fail);
  });
}

async function answer(
  connection: Connection,
  operation: Operation | undefined,
  frame: CallFrame,
  startNext: () => void,
): Promise<void> {
  const { server } = connection;
  const { id } = frame;
  let release = () => {};
  // From the commit on everything waits, so that the answer and the changes before it leave as one message.
  const committed = () => {
    release = connection.hold();
  };
  try {
    if (!operation?.body) throw new Failure(404, `Method '${frame.operation}' not found`);
    const place = placeOf(connection.userId, id);
    const letNextStart = () => {
      outOfLine.add(place);
      startNext();
    };
    if (outOfLine.has(place)) startNext();
    const running = server.calls.get(place);
    const earlier = running ?? (frame.again && (await recordedAnswer(server, place)));
    const text = await (earlier ||
      remembered(
        server,
        place,
        carryOut(server, connection, operation, frame.args, id, { again: frame.again, committed, letNextStart }),
      ));
    connection.changed(Frame.answer(id, text));
  } catch (error) {
    if (!(error instanceof Failure)) logFault('A call failed', error, { operation: frame.operation, id });
    connection.refuse(id, error);
  } finally {
    release();
  }
}

/** A call that comes again while its first run is under way waits for that one's answer. */
function remembered(server: Server, place: string, running: Promise<string>): Promise<string> {
  server.calls.set(place, running);
  const forget = () => {
    server.calls.delete(place);
    outOfLine.delete(place);
  };
  running.then(forget, forget);
  return running;
}

interface RunOptions {
  /** The call was sent before. */
  again?: boolean;
  committed?: () => void;
  letNextStart?: () => void;
}

/** Runs the server's side of an operation for this caller and gives the answer as it is written to the wire. */
export async function carryOut(
  server: Server,
  { userId, address, login }: Caller,
  operation: Operation,
  args: readonly unknown[],
  id: string,
  { again = false, committed, letNextStart = () => {} }: RunOptions = {},
): Promise<string> {
  const { body, schemas, options, operationName } = operation;
  if (!body) throw new Error(`${operationName} has no body on this server.`);
  const parsed = parseArguments(schemas, args);
  const account = userId ? await server.account(userId) : undefined;
  const call: Call = {
    id,
    userId,
    user: async () => account,
    server: {
      address,
      login,
      letNextStart,
      log: (message, details) => log(message, { operation: operationName, userId, ...details }),
    },
  };
  const work = async () => write(await body(call, ...(parsed as never[])));
  // An account without a partition sees no customer's documents.
  const binding = { userId, partition: userId ? (account?.group ?? '') : null, callId: id };
  const place = placeOf(userId, id);
  if (options.steps) {
    const steps = { place, isRepeated: again, drawn: new Map(), count: 0 };
    const text = await server.run(work, { ...binding, steps });
    const { sql, values } = recordCall(place, text);
    await server.driver.query(`${sql} ON CONFLICT DO NOTHING`, values);
    return text;
  }
  try {
    return await server.transaction(work, binding, { last: answer => recordCall(place, answer), committed });
  } catch (error) {
    // Another instance got the same call after a lost connection and was first.
    if (brokenIndex(error) !== recordKey) throw error;
    return (await recordedAnswer(server, place)) ?? Promise.reject(error);
  }
}
