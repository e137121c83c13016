import type { z } from 'zod';
import { oneCall } from '#allowances.ts';
import { Failure } from '#platform/shared/failures.ts';
import { refuseTooMany } from '#platform/shared/operation.ts';
import type { LoginAnswer } from '#platform/shared/protocol.ts';
import { type User, Users } from '#platform/shared/users.ts';

/** Finds out whose login it is, and refuses with a Failure. It runs in the transaction of the login. */
type Handler<Args> = (args: Args, address: string) => Promise<string | LoginAnswer>;

const methods = new Map<string, (args: unknown, address: string) => Promise<string | LoginAnswer>>();

/** A way to sign in: clients name it and send what the schema describes; the handler gives the account's id. */
export function loginMethod<S extends z.ZodType>(name: string, schema: S, handler: Handler<z.output<S>>): void {
  if (methods.has(name)) throw new Error(`There are two login methods named ${name}.`);
  methods.set(name, (args, address) => {
    refuseTooMany(args, oneCall.values);
    const parsed = schema.safeParse(args);
    if (!parsed.success) throw new Failure(400, 'Invalid login');
    return handler(parsed.data, address);
  });
}

export const loginMethodNamed = (name: string) => methods.get(name);

export interface LoginAttempt {
  user: User;
  address: string;
  /** An earlier login goes on: the page was loaded again, or the connection was lost. */
  isResumed: boolean;
}

const hooks: ((attempt: LoginAttempt) => unknown)[] = [];

/** Runs at each login, resumed ones included, before it counts. It may refuse with a Failure. */
export function onLogin(hook: (attempt: LoginAttempt) => unknown): void {
  hooks.push(hook);
}

export async function admit(userId: string, address: string, isResumed: boolean): Promise<void> {
  const user = await Users.findOne(userId);
  if (!user) throw new Failure(403, 'This account no longer exists');
  for (const hook of hooks) await hook({ user, address, isResumed });
}
