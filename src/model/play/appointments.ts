import { serverStep } from '#platform/shared/server-step.ts';
import type { Appointment } from './engine/turn.ts';

/** Has something happen to a team of the group later. A restart of the server doesn't lose it. */
export const appoint = serverStep<[groupId: string, appointment: Appointment]>('appoint');
