import { serverNow } from '#platform/shared/clock.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import type { User } from '#platform/shared/users.ts';
import { isSharedLogin } from './accounts.ts';

/** What keeps an account from the back office until its owner has seen to it. */
export interface AccountStatus {
  isEmailUnverified: boolean;
  isPasswordExpired: boolean;
}

/** Seconds since the epoch: passwords chosen before are too old. Nothing where passwords don't age. */
function oldestPassword(): number | undefined {
  const { PASSWORD_VALID_FOR_DAYS: days } = publicSettings();
  if (!days) return undefined;
  const first = new Date(serverNow());
  first.setDate(first.getDate() - days);
  return Math.floor(first.getTime() / 1000);
}

export function statusOf(user: User): AccountStatus {
  if (isSharedLogin(user)) return { isEmailUnverified: false, isPasswordExpired: false };
  const { emails = [], passwordLastUpdated = 0 } = user;
  const [first] = emails;
  const oldest = oldestPassword();
  return {
    isEmailUnverified: first !== undefined && !first.verified,
    isPasswordExpired: oldest !== undefined && passwordLastUpdated < oldest,
  };
}
