import { running } from './running.ts';

export interface ServerStep<Args extends unknown[], R> {
  (...args: Args): Promise<R | undefined>;
  /** Gives the step its body, in a file of the server. */
  serve(body: (...args: Args) => R | Promise<R>): void;
}

/**
 * What only the server can do in the middle of a function of both sides: jobs, mail, storage, codes that must stay
 * secret. The provisional run passes over it and gets nothing.
 *
 *     export const announceGroup = serverStep<[groupId: string], void>('announceGroup');
 *     announceGroup.serve(async groupId => { … });      // in the .server.ts file
 */
export function serverStep<Args extends unknown[], R = void>(name: string): ServerStep<Args, R> {
  let served: ((...args: Args) => R | Promise<R>) | undefined;
  const step = async (...args: Args) => {
    if (!running().onServer) return undefined;
    if (!served) throw new Error(`The server lacks its step ${name}.`);
    return served(...args);
  };
  return Object.assign(step, {
    serve(body: typeof served) {
      served = body;
    },
  });
}

export const commitAlone = serverStep<[work: () => Promise<unknown>], unknown>('commitAlone');

/**
 * One step of an operation of both sides that is declared with `steps`: on the server it happens whole or not at all,
 * and stays whatever follows.
 */
export const step = <T>(work: () => Promise<T>): Promise<T> =>
  (running().onServer ? commitAlone(work) : work()) as Promise<T>;

/** Takes the server's lock of this name, as `lock` does there; a provisional run has the replica to itself. */
export const lockOnServer = serverStep<[name: string]>('lockOnServer');
