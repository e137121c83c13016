import type { Server } from './server.ts';

/** Something that runs along with every server: jobs, accounts, files. */
export interface ServerPart {
  name: string;
  /** Tables of its own, made when missing. */
  tables?: string;
  /** Runs when the database is ready, before the first client is let in. */
  start?(server: Server): unknown;
  stop?(server: Server): unknown;
}

const parts: ServerPart[] = [];

export function serverPart(part: ServerPart): void {
  parts.push(part);
}

export const serverParts = (): readonly ServerPart[] => parts;
