import { type User, Users } from '#platform/shared/users.ts';

const rules: ((user: User) => unknown)[] = [];

/**
 * Runs before somebody changes an account's password or addresses. It may refuse with a Failure, for an account that
 * many people use.
 */
export function onAccountChange(rule: (user: User) => unknown): void {
  rules.push(rule);
}

async function requireOwn(user: User): Promise<void> {
  for (const rule of rules) await rule(user);
}

export async function requireChangeable(userId: string): Promise<void> {
  const user = await Users.findOne(userId);
  if (user) await requireOwn(user);
}

/** Whether one person has this account, and not many. */
export const isOnePersons = (user: User): Promise<boolean> =>
  requireOwn(user).then(
    () => true,
    () => false,
  );
