import { serverWork } from '#platform/shared/server-work.ts';

export interface ScoresReceiver {
  /** None for people who get the mail of the whole group. */
  teamId?: string;
  /** The team's own by default. */
  language?: string;
  /** Up to three addresses, between commas; texts that are none get no mail. */
  addresses: string;
}

/**
 * Mails the results, by the settings of the group's game. They are read once the running transaction has committed; those
 * of a firing for all teams when no other team had its turn for a while.
 */
export const mailScores =
  serverWork<[groupId: string, receivers: readonly ScoresReceiver[], firing?: string]>('mailScores');
