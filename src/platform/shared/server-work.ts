import { running } from './running.ts';

export interface ServerWork<Args extends unknown[], R> {
  (...args: Args): Promise<R | undefined>;
  /** Gives the stage its body, in a file of the server. */
  serve(body: (...args: Args) => R | Promise<R>): void;
}

/**
 * What only the server can do in the middle of a function of both sides: jobs, mail, storage, codes that must stay
 * secret. The provisional run passes over it and gets nothing.
 *
 *     export const announceGroup = serverWork<[groupId: string], void>('announceGroup');
 *     announceGroup.serve(async groupId => { … });      // in the .server.ts file
 */
export function serverWork<Args extends unknown[], R = void>(name: string): ServerWork<Args, R> {
  let served: ((...args: Args) => R | Promise<R>) | undefined;
  const stage = async (...args: Args) => {
    if (!running().onServer) return undefined;
    if (!served) throw new Error(`The server lacks its stage ${name}.`);
    return served(...args);
  };
  return Object.assign(stage, {
    serve(body: typeof served) {
      served = body;
    },
  });
}

export const commitAlone = serverWork<[work: () => Promise<unknown>], unknown>('commitAlone');

/**
 * One stage of an operation of both sides that is declared with `stages`: on the server it happens whole or not at all,
 * and stays whatever follows.
 */
export const stage = <T>(work: () => Promise<T>): Promise<T> =>
  (running().onServer ? commitAlone(work) : work()) as Promise<T>;

/** Takes the server's lock of this name, as `lock` does there; a provisional run has the replica to itself. */
export const lockOnServer = serverWork<[name: string]>('lockOnServer');
