import { oneCall, oneConnection } from '#allowances.ts';
import { Failure } from '#platform/shared/failures.ts';
import { type Call, type Operation, operationNamed, parseArguments } from '#platform/shared/operation.ts';
import type { ClientFrame } from '#platform/shared/protocol.ts';
import type { User } from '#platform/shared/users.ts';
import { recordCall, recordedAnswer } from './call-records.ts';
import type { ClientConnection } from './client-connection.ts';
import { Frame } from './live/result.ts';
import { log, logFault } from './log.ts';
import { spaceOfAccount } from './partitions-and-locks.ts';
import { writeInPortions } from './portions.ts';
import type { ServerRunning } from './running.ts';
import type { Server } from './server.ts';
import './stages.ts';
import { isCut } from './store/driver.ts';

type CallFrame = ClientFrame & { kind: 'call' };

/** Who calls from where: enough to run a call as a client would. */
export interface Caller {
  userId: string | null;
  address: string;
  login?: string;
  browser?: readonly string[];
  /** Names the line on which the call came. */
  id?: string;
}

/** Running calls that have let their connection's next call start; when they come again they let it start at once. */
const outOfLine = new Set<string>();

/**
 * Names a call by its user and id: two users may send calls with the same id. A further stroke names one of its stages.
 */
export const callKeyOf = (userId: string | null, id: string) => `${userId}/${id.replaceAll('/', '|')}`;

let isWriter: (user: User) => boolean = () => false;

/** Says who has long lists and large records to send. All others send few values, whatever they call. */
export function takeMuchFrom(writers: typeof isWriter): void {
  isWriter = writers;
}

let meterOf: (user: User) => ServerRunning['meter'] = () => undefined;

/** Says whose calls are counted by what they store. */
export function meterCalls(of: typeof meterOf): void {
  meterOf = of;
}

/** Looks at arguments, and gives the question about them that has to be answered before the call runs, if any. */
type ArgumentCheck = (args: readonly unknown[]) => (() => Promise<void>) | undefined;
let questionOf: ArgumentCheck = () => undefined;

/** Adds a check that the arguments of every operation have to pass, as its schemas have read them. */
export function checkEachCall(check: ArgumentCheck): void {
  questionOf = check;
}

/** Runs a call and answers it. The promise ends when the connection's next call may start. */
export function answerCall(connection: ClientConnection, frame: CallFrame): Promise<void> {
  const operation = operationNamed(frame.operation);
  return new Promise((startNext, fail) => {
    connection.running++;
    const { pause, idle, end } = connection.inbox.work();
    const letNextStart = () => {
      // With many calls under way the next one waits, whatever they allow.
      if (connection.running < oneConnection.calls) startNext();
    };
    if (operation?.options.letsNextStart) letNextStart();
    answer(connection, operation, frame, { letNextStart, pause, idle })
      .finally(() => {
        connection.running--;
        end();
      })
      .then(startNext, fail);
  });
}

async function answer(
  connection: ClientConnection,
  operation: Operation | undefined,
  frame: CallFrame,
  { letNextStart: startNext, ...pauses }: Required<Pick<RunOptions, 'letNextStart' | 'pause' | 'idle'>>,
): Promise<void> {
  const { server } = connection;
  const { id } = frame;
  let release = () => {};
  // From the commit on all messages to this client wait, so that the answer and the changes before it leave as one.
  const committed = () => {
    release = connection.outbox.hold();
  };
  try {
    if (!operation?.body) throw new Failure(404, `Method '${frame.operation}' not found`);
    const callKey = callKeyOf(connection.userId, id);
    const letNextStart = () => {
      outOfLine.add(callKey);
      startNext();
    };
    if (outOfLine.has(callKey)) startNext();
    const running = server.calls.get(callKey);
    const earlier = running ?? (frame.again && (await earlierAnswer(server, callKey)));
    const text = await (earlier ||
      remembered(
        server,
        callKey,
        refusedWhenCutAgain(
          operation.operationName,
          callKey,
          runCall(server, connection, operation, frame.args, id, {
            again: frame.again,
            committed,
            letNextStart,
            ...pauses,
          }),
        ),
      ));
    await connection.caughtUp();
    connection.changed(Frame.answer(id, text));
  } catch (error) {
    if (!(error instanceof Failure)) logFault('A call failed', error, { operation: frame.operation, id });
    connection.refuse(id, error);
  } finally {
    release();
  }
}

/** Calls whose transaction the database has ended once, because this process said nothing in it for too long. */
const cut = new Set<string>();

/**
 * After a freeze the second run goes well. A call that computes for too long does so each time, and is refused then.
 */
async function refusedWhenCutAgain(operation: string, callKey: string, running: Promise<string>): Promise<string> {
  try {
    return await running;
  } catch (error) {
    if (!isCut(error)) throw error;
    if (!cut.delete(callKey)) {
      cut.add(callKey);
      throw error;
    }
    log('A call computed for too long within its transaction', { operation, callKey });
    throw new Failure(500, 'This takes the server too long. Nothing was changed.');
  }
}

/** The answer of a call that was carried out before, maybe by another server: then its changes are known here, too. */
async function earlierAnswer(server: Server, callKey: string): Promise<string | undefined> {
  const answer = await recordedAnswer(server, callKey);
  if (answer !== undefined) await server.bus.caughtUp();
  return answer;
}

/** A call that comes again while its first run is under way waits for that one's answer. */
function remembered(server: Server, callKey: string, running: Promise<string>): Promise<string> {
  server.calls.set(callKey, running);
  const forget = () => {
    server.calls.delete(callKey);
    outOfLine.delete(callKey);
  };
  running.then(forget, forget);
  return running;
}

interface RunOptions {
  /** The call was sent before. */
  again?: boolean;
  /** All stages of the call were carried out before, as tests say. */
  isOver?: boolean;
  committed?: () => void;
  letNextStart?: () => void;
  /** Runs before each stage of authors' calls, which may take long. Players wait for those of game leaders. */
  pause?: () => Promise<void>;
  /** Waits for others' work, which isn't counted as the caller's. */
  idle?: (turn: Promise<void>) => Promise<void>;
}

/** Runs the server's side of an operation for this caller and gives the answer as it is written to the wire. */
export async function runCall(
  server: Server,
  { userId, address, login, browser, id: line = address }: Caller,
  operation: Operation,
  args: readonly unknown[],
  id: string,
  { again = false, isOver, committed, letNextStart = () => {}, pause, idle = turn => turn }: RunOptions = {},
): Promise<string> {
  const { body, schemas, options, operationName } = operation;
  if (!body) throw new Error(`${operationName} has no body on this server.`);
  const account = userId ? await server.account(userId) : undefined;
  // Long arguments are read only when it is known who sends them.
  const isAuthors = !!account && isWriter(account);
  const parsed = parseArguments(schemas, args, isAuthors ? oneCall.valuesOfAuthors : oneCall.values);
  const call: Call = {
    id,
    userId,
    user: async () => account,
    server: {
      address,
      login,
      browser,
      phone: login ?? line,
      letNextStart,
      idle,
      log: (message, details) => log(message, { operation: operationName, userId, ...details }),
    },
  };
  const work = async () => writeInPortions(await body(call, ...(parsed as never[])));
  const meter = account && meterOf(account);
  const binding = { userId, partition: userId ? spaceOfAccount(account) : null, callId: id, meter };
  const question = questionOf(parsed);
  if (question) await server.run(question, binding);
  const callKey = callKeyOf(userId, id);
  const inStages = async () => {
    const stages = { callKey, isRepeated: again, isOver, drawn: new Map(), count: 0, ...(isAuthors && { pause }) };
    const text = await server.run(work, { ...binding, stages });
    const { sql, values } = recordCall(callKey, text);
    await server.driver.query(`${sql} ON CONFLICT DO NOTHING`, values);
    return text;
  };
  const atOnce = () => server.transaction(work, binding, { last: answer => recordCall(callKey, answer), committed });
  try {
    return await (options.stages ? inStages() : atOnce());
  } catch (error) {
    // After a lost connection another instance may have got the same call and been first: then its run has stopped this
    // one.
    return (await earlierAnswer(server, callKey)) ?? Promise.reject(error);
  }
}
