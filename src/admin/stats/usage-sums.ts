import type { UsageDay } from '#model/office/usage-days.ts';

/** How many more people played than the contract includes. */
export const overCapacity = ({ concurrentUsers }: UsageDay, capacity: number): number =>
  Math.max(0, concurrentUsers - capacity);

/** The sums of a month over all its days. `newlyPrepaid` counts the groups that were paid for in that month. */
export function sumUp(days: readonly UsageDay[], capacity: number, newlyPrepaid: number | undefined) {
  const sum = (figure: (day: UsageDay) => number) => days.reduce((total, day) => total + figure(day), 0);
  const [teams, prepaid] = [sum(day => day.teamsCount), sum(day => day.prepaid)];
  return {
    teams,
    prepaid,
    concurrentUsers: sum(day => day.concurrentUsers),
    overCapacity: sum(day => overCapacity(day, capacity)),
    total: newlyPrepaid === undefined ? undefined : teams - prepaid + newlyPrepaid,
  };
}
