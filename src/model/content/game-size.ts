import { i18n } from '#core/i18n/i18n.ts';
import { refuseUnless } from '../access.ts';

/** Several times the largest game that anybody plays: each team has a copy of its own. */
export const largestGame = { triggers: 1000, actions: 5000 };

/** Refuses a game type that would have so many, however they come into it. */
export const refuseTooLarge = ({ triggers = 0, actions = 0 }: Partial<typeof largestGame>): void =>
  refuseUnless(
    triggers <= largestGame.triggers && actions <= largestGame.actions,
    302,
    i18n.__('admin_gametype_too_large', largestGame),
  );
