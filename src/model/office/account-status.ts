import { serverNow } from '#platform/shared/clock.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import type { User } from '#platform/shared/users.ts';
import { daySeconds } from '../places/game-day.ts';
import { isDemoLogin, isSharedLogin } from './accounts.ts';

/** What keeps an account from the back office until its owner has seen to it. */
export interface AccountStatus {
  isEmailUnverified: boolean;
  isPasswordExpired: boolean;
}

/** The oldest password that still counts, in seconds since the epoch; nothing where passwords don't age. */
function oldestPassword(): number | undefined {
  const { PASSWORD_VALID_FOR_DAYS: days } = publicSettings();
  // Days of the same length everywhere: where browser and server disagree, each page would lead back to the other.
  return days ? Math.floor(serverNow() / 1000) - days * daySeconds : undefined;
}

/** Whether the owner has to see to something before the back office opens. */
export const isHeldUp = (user: User): boolean => Object.values(statusOf(user)).some(Boolean);

export function statusOf(user: User): AccountStatus {
  // These have no owner who could see to anything.
  if (isSharedLogin(user) || isDemoLogin(user)) return { isEmailUnverified: false, isPasswordExpired: false };
  const { emails = [], passwordLastUpdated = 0 } = user;
  const [first] = emails;
  const oldest = oldestPassword();
  return {
    isEmailUnverified: first !== undefined && !first.verified,
    isPasswordExpired: oldest !== undefined && passwordLastUpdated < oldest,
  };
}
