import { serverStep } from '#platform/shared/server-step.ts';

/** Mails a team what it reached, by the settings of the group's game. It may ask the outside. */
export const mailScores =
  serverStep<[groupId: string, teamId: string, language: string, address: string]>('mailScores');
