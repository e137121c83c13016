import type { z } from 'zod';
import { oneCall } from '#allowances.ts';
import { Failure } from './failures.ts';
import type { User } from './users.ts';

/** Who calls, and what only one of the two runs can do. */
export interface Call {
  readonly id: string;
  readonly userId: string | null;
  /** The signed-in user's account, as it stood when the call began. */
  user(): Promise<User | undefined>;
  /** Absent in the provisional run on the client's replica. */
  readonly server?: {
    readonly address: string;
    /** Names the login by which the caller is signed in; it is no secret. */
    readonly login?: string;
    /**
     * Names the caller's browser, mostly by one name, which stays the same whoever signs in there. There is none for pages of
     * the release before, nor where the browser keeps nothing.
     */
    readonly browser?: readonly string[];
    /** Tells the caller's phone apart from others: by its login, or else by its line. */
    readonly phone: string;
    /** The next operation of the same connection may start now, though this one has not ended. */
    letNextStart(): void;
    /** Waits for others' work, which isn't the caller's. */
    idle(turn: Promise<void>): Promise<void>;
    /** Writes a line to the server's log, without passwords, codes or tokens. */
    log(message: string, details?: Record<string, unknown>): void;
  };
}

export interface OperationOptions {
  /** Never sent again after a lost connection: the caller gets a failure instead. */
  sendOnce?: boolean;
  /** The next operation of the same connection may start before this one has ended. */
  letsNextStart?: boolean;
  /** Each `stage` commits alone, because the operation waits for the outside in its middle. */
  stages?: boolean;
}

type Schemas = readonly z.ZodType[];
type Outputs<S extends Schemas> = { -readonly [I in keyof S]: z.output<S[I]> };
type Inputs<S extends Schemas> = { -readonly [I in keyof S]: z.input<S[I]> };

/** The caller's arguments: those at the end that may be left out, may. */
export type Arguments<S extends Schemas> = S extends readonly [
  ...infer Before extends Schemas,
  infer Last extends z.ZodType,
]
  ? undefined extends z.input<Last>
    ? [...Arguments<Before>, z.input<Last>?]
    : [...Inputs<Before>, z.input<Last>]
  : [];

export type Body<S extends Schemas, R> = (call: Call, ...args: Outputs<S>) => R | Promise<R>;

export interface Operation<Args extends unknown[] = never, R = unknown> {
  /** Calls the operation through the page's client. */
  (...args: Args): Promise<R>;
  readonly operationName: string;
  readonly schemas: Schemas;
  readonly options: OperationOptions;
  /** The body that runs first on the replica; absent for an operation of the server alone. */
  readonly provisional?: Body<Schemas, unknown>;
  /** The body that runs on the server. */
  body?: Body<Schemas, unknown>;
}

export interface ServerOperation<S extends Schemas, R> extends Operation<Arguments<S>, R> {
  /** Gives the operation its body, in a file of the server. */
  serve(body: Body<S, R>): void;
}

const operations = new Map<string, Operation>();
let caller: ((operation: Operation, args: unknown[]) => Promise<unknown>) | undefined;

/** The page's client carries out the calls that screens make. */
export function provideCaller(call: typeof caller): void {
  caller = call;
}

function declare(operationName: string, parts: Omit<Operation, never>): Operation {
  if (operations.has(operationName)) throw new Error(`There are two operations named ${operationName}.`);
  const made = Object.assign((...args: unknown[]) => {
    if (!caller) throw new Error(`${operationName} is for clients: server code calls the plain function behind it.`);
    return caller(made, args);
  }, parts) as Operation;
  operations.set(operationName, made);
  return made;
}

/** An operation of both sides: it runs first on the caller's replica, as a provisional result, then on the server. */
export function operation<const S extends Schemas, R>(
  name: string,
  schemas: S,
  body: Body<S, R>,
  options: OperationOptions = {},
): Operation<Arguments<S>, Awaited<R>> {
  const run = body as unknown as Body<Schemas, unknown>;
  const parts = { operationName: name, schemas, options, provisional: run, body: run };
  return declare(name, parts as unknown as Operation) as unknown as Operation<Arguments<S>, Awaited<R>>;
}

/** Names the type of an answer whose body stands elsewhere. */
export const answers = <R>(): { readonly answer?: R } => ({});

/** An operation of the server alone: declared here for its callers, served in a `.server.ts` file. */
export function serverOperation<const S extends Schemas, R>(
  name: string,
  schemas: S,
  _answers: { readonly answer?: R },
  options: OperationOptions = {},
): ServerOperation<S, R> {
  const made = declare(name, { operationName: name, schemas, options } as unknown as Operation);
  return Object.assign(made, {
    serve(body: Body<S, R>) {
      if (made.body) throw new Error(`${name} is served twice.`);
      made.body = body as unknown as Body<Schemas, unknown>;
    },
  }) as unknown as ServerOperation<S, R>;
}

/** Refuses what is nested so deep that whoever reads, compares or writes it runs out of room. */
export function refuseTooDeep(value: unknown): void {
  let level = [value];
  for (let depth = 0; level.length > 0; depth++) {
    if (depth > oneCall.depth) throw new Failure(413, 'This is nested too deep');
    level = level.flatMap(one => (typeof one === 'object' && one !== null ? Object.values(one) : []));
  }
}

/** Refuses long lists and large records before anybody looks at what is in them. */
export function refuseTooMany(args: unknown, most: number): void {
  let left = most;
  const waiting = [args];
  for (let value = waiting.pop(); value !== undefined; value = waiting.pop()) {
    if (typeof value !== 'object' || value === null) continue;
    const items = Array.isArray(value) ? value : Object.values(value);
    left -= items.length;
    const isTooMuch = left < 0 || (!Array.isArray(value) && items.length > oneCall.fields);
    if (isTooMuch) throw new Failure(413, 'This is more than can be taken at once');
    for (const item of items) if (typeof item === 'object' && item !== null) waiting.push(item);
  }
}

/** Ends a check at its first fault: telling of thousands would take long and help nobody. */
const untilFirstFault: z.core.ParseContextInternal<z.core.$ZodIssue> = { abortEarly: true };

/** The reason of a server that knows fewer arguments, as one of the release before does. */
export const tooManyArguments = 'Too many arguments';

/** The arguments that came from outside, as the schemas read them. Those that were left out travel as null. */
export function parseArguments(
  schemas: readonly z.ZodType[],
  args: readonly unknown[],
  most = oneCall.valuesOfAuthors,
): unknown[] {
  if (args.length > schemas.length) throw new Failure(400, tooManyArguments);
  refuseTooMany(args, most);
  refuseTooDeep(args);
  return schemas.map((schema, i) => {
    const first = schema.safeParse(args[i], untilFirstFault);
    const parsed = first.success || args[i] !== null ? first : schema.safeParse(undefined);
    if (!parsed.success) throw new Failure(400, `Invalid argument ${i + 1}`, parsed.error.issues.slice(0, 5));
    return parsed.data;
  });
}

export const operationNamed = (name: string): Operation | undefined => operations.get(name);
export const allOperations = (): Operation[] => [...operations.values()];
