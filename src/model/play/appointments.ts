import { serverWork } from '#platform/shared/server-work.ts';
import type { Appointment } from './engine/turn.ts';

/** Schedules a happening for a team of the group. A restart of the server doesn't lose it. */
export const appoint = serverWork<[groupId: string, appointment: Appointment]>('appoint');
