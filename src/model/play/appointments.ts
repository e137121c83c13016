import { serverStep } from '#platform/shared/server-step.ts';
import type { Appointment } from './engine/turn.ts';

/** Schedules a happening for a team of the group. A restart of the server doesn't lose it. */
export const appoint = serverStep<[groupId: string, appointment: Appointment]>('appoint');
