import { inPartition } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { playsOnCredits, warnOffice } from '../office/balance.server.ts';
import { customerOf, TrovelRoot } from '../partitions.ts';
import { Groups } from '../places/groups.ts';
import { BokunBookings, type GameSetting, type Integration, Integrations } from './booking.ts';

/** Who is behind the bookings of a domain. */

/** The newest connection through which the bookings of a domain can be read. */
export const connectionOf = (domain: string, within: Filter<Integration> = {}): Promise<Integration | undefined> =>
  Integrations.findOne(
    { 'bokun.domain': domain, 'bokun.access_token': { not: null }, ...within },
    { sort: { started: -1 } },
  );

const isStaff = ({ group }: User) => group === TrovelRoot;

/** The accounts by which a domain was connected, the latest first. */
export async function connectedTo(domain: string): Promise<User[]> {
  const connections = await Integrations.find({ 'bokun.domain': domain }, { sort: { started: -1 } });
  const users = await Users.find({ _id: { in: connections.map(({ userId }) => userId) } });
  return connections.flatMap(({ userId }) => users.find(({ _id }) => _id === userId) ?? []);
}

/** A customer's eldest admin, one who pays with credits first. */
async function eldestAdmin(customer: string): Promise<User | undefined> {
  const people = await Users.find({ group: customer, groupId: null }, { sort: { created: 1 } });
  const admins = people.filter(person => hasRole(person, 'admin'));
  return admins.find(playsOnCredits) ?? admins[0];
}

/**
 * For whom a booking becomes a group: the account that connected the domain. Where the operator's staff did that for a
 * customer, it is an account of the customer, who pays for its teams.
 */
export async function ownerFor(connected: User, domain: string, { partition }: GameSetting): Promise<User> {
  if (!isStaff(connected) || partition === TrovelRoot) return connected;
  const earlier = (await connectedTo(domain)).find(({ group }) => group === partition);
  return earlier ?? (await eldestAdmin(partition)) ?? connected;
}

/** Who has to hear when the bookings of a domain don't arrive. */
export async function customerAt(domain: string): Promise<User | undefined> {
  const connected = await connectedTo(domain);
  const own = connected.find(user => !isStaff(user));
  if (own) return own;
  const [last] = await BokunBookings.find(
    { domain, groupId: { not: null } },
    { sort: { received: -1 }, limit: 1, fields: ['groupId'] },
  );
  const group = await Groups.findOne(last?.groupId ?? '');
  const owner = group?.user ? await Users.findOne(group.user) : undefined;
  return owner ?? (group && (await eldestAdmin(customerOf(group)))) ?? connected[0];
}

/** Tells the customer's office and the operator what became of a booking. */
export function warnOfBooking(
  customer: User | undefined,
  what: 'failed' | 'outage' | 'unmailed',
  values: Record<string, string>,
): Promise<void> {
  const { MAIL_ADMIN } = serverRunning().server.settings.private;
  const texts = [`admin_booking_${what}_subject`, `admin_booking_${what}_warning`] as const;
  const warn = () => warnOffice(customer?._id ?? '', ...texts, values, MAIL_ADMIN);
  return customer ? inPartition(customer.group ?? '', warn) : warn();
}
