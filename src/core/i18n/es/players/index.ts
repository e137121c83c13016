import type { texts as keys } from '#core/i18n/en/players/index.ts';
import { account } from './account.ts';
import { assignments } from './assignments.ts';
import { common } from './common.ts';
import { login } from './login.ts';
import { onboarding } from './onboarding.ts';
import { play } from './play.ts';
import { registration } from './registration.ts';

export const texts: Record<keyof typeof keys, string> = {
  ...account,
  ...assignments,
  ...common,
  ...login,
  ...onboarding,
  ...play,
  ...registration,
};
