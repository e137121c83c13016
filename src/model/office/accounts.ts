import { publicSettings } from '#platform/shared/settings.ts';
import { plainName, type User } from '#platform/shared/users.ts';
import type { PerLanguage } from '../content/texts.ts';

/** A voice for generated speech, as the speech service offers it; a bare id names a regular one. */
export type Voice = string | { value: string; ultra?: boolean; label?: string; lang?: string; styles?: string[] };

declare module '#platform/shared/users.ts' {
  interface User {
    /** The partitions that see a group's login. */
    _groupId?: string | string[];
    /** The played group whose login or host account this is: found by it, since names are used again. */
    groupId?: string;
    credits?: number;
    /** Plays on credits. */
    useCredits?: boolean;
    /** The account that made this one. */
    createdBy?: string;
    adminLanguage?: string;
    /** Nobody signs in to it: it has what a customer has while nobody there is admin. */
    isKeeper?: boolean;
  }

  interface UserProfile {
    /** The voices for generated speech, and their styles. */
    ttsVoices?: PerLanguage<Voice>;
    ttsVoiceStyles?: PerLanguage<string | null>;
  }
}

/** The login of a group or of its hosts: everybody who has the code uses it, so it has no owner. */
export const isSharedLogin = ({ groupId }: User): boolean => groupId !== undefined;

/** The account of a button that lets everybody try a game out: its password stands in the public settings. */
export function isDemoLogin({ username = '', emails = [] }: User): boolean {
  const names = [username, ...emails.map(({ address }) => address)].map(plainName);
  const demos = Object.values(publicSettings().magicLogin ?? {});
  return demos.some(demo => names.includes(plainName(demo.username)));
}

/** The accounts of a customer's people, without its keeper. */
export const peopleOf = (customer: string) => ({ group: customer, groupId: null, isKeeper: { not: true } }) as const;
