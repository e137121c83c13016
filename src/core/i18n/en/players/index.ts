import { account } from './account.ts';
import { assignments } from './assignments.ts';
import { common } from './common.ts';
import { login } from './login.ts';
import { onboarding } from './onboarding.ts';
import { play } from './play.ts';
import { registration } from './registration.ts';

export const texts = { ...account, ...assignments, ...common, ...login, ...onboarding, ...play, ...registration };
