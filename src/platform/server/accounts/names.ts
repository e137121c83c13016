import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { plainName, type User, Users } from '#platform/shared/users.ts';

/** User names and e-mail addresses, each of which leads to one account alone. */
const AccountNames = collection<Document & { name: string; userId: string }>('account names', {
  unique: ['name'],
  indexes: ['userId'],
});

/** The account of this user name or e-mail address. */
export async function userNamed(name: string): Promise<User | undefined> {
  const found = await AccountNames.findOne({ name: plainName(name) });
  return found && Users.findOne(found.userId);
}

const namesOf = ({ username, emails = [] }: User): Map<string, 'Username' | 'Email'> =>
  new Map([
    ...emails.map(({ address }) => [plainName(address), 'Email'] as const),
    ...(username === undefined ? [] : [[plainName(username), 'Username'] as const]),
  ]);

async function nameAccount(user: User, before?: User): Promise<void> {
  const former = before ? namesOf(before) : new Map();
  const present = namesOf(user);
  for (const [name, kind] of present) {
    if (former.has(name)) continue;
    if (await AccountNames.findOne({ name })) throw new Failure(302, `${kind} already exists`);
    await AccountNames.insert({ name, userId: user._id });
  }
  const dropped = [...former.keys()].filter(name => !present.has(name));
  if (dropped.length) await AccountNames.remove({ userId: user._id, name: { in: dropped } });
}

Users.afterInsert(async users => {
  for (const user of users) await nameAccount(user);
});
Users.afterUpdate(nameAccount);
Users.afterRemove(({ _id }) => AccountNames.remove({ userId: _id }));
