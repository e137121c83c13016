import type { AnswerData } from '#model/play/progress.ts';
import { stateKey } from '#platform/client/state.ts';

// Players' work for an assignment that the server doesn't know yet, by the assignment's name. It outlives reloads:
// phones are locked, lose their connection, or end the page to save memory.

/** The answer as far as it is written. */
export const draftAnswer = (assignment: string) => stateKey(`answer ${assignment}`, { keep: 'login', initial: '' });

/** The answer that is on its way. Sent again under its id, it counts once. */
export const sentAnswer = (assignment: string) =>
  stateKey<{ callId: string; data: AnswerData }>(`sent ${assignment}`, { keep: 'login' });

/** When the time limit began, in seconds of the server's time as this phone knew it. */
export const limitStart = (assignment: string, attempt = 1) =>
  stateKey<number>(`limit ${assignment} ${attempt}`, { keep: 'login' });
