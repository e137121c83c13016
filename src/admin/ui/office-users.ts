import { TrovelRoot } from '#model/partitions.ts';
import { hasRole, hasRoleAnywhere, type User, Users } from '#platform/shared/users.ts';
import { isRoot } from '#ui/rights.ts';

/** The name of an account in lists. */
export const nameOf = ({ username, emails }: User): string => username ?? emails?.[0]?.address ?? '';

/** The name with the address, by which people who write to the operator are found. */
export function nameWithAddress(user: User): string {
  const [name, address] = [nameOf(user), user.emails?.[0]?.address];
  return address && address !== name ? `${name} (${address})` : name;
}

const byName = (a: User, b: User) => (a.username ?? '').localeCompare(b.username ?? '');

/** The operator's staff first, the others by name. */
export const inOrder = (users: readonly User[]) =>
  [...users].sort((a, b) => Number(b.group === TrovelRoot) - Number(a.group === TrovelRoot) || byName(a, b));

/** The accounts that work in the back office or lead games. */
const adminsAndHosts = (): User[] =>
  inOrder(Users.live.find().filter(user => hasRole(user, 'admin', 'root') || hasRoleAnywhere(user, 'gameleader')));

/** The accounts that show in the settings. The operator's staff give roles, so they also see accounts without any. */
export const accounts = (): User[] =>
  isRoot()
    ? inOrder([...adminsAndHosts(), ...Users.live.find().filter(({ roles }) => !roles?.length)])
    : adminsAndHosts();

export const admins = (): User[] => adminsAndHosts().filter(user => hasRole(user, 'admin', 'root'));
