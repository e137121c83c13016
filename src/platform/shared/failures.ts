/** A refusal or fault that the caller is told of: a code, and a reason that screens show unchanged. */
export class Failure extends Error {
  constructor(
    readonly code: number | string,
    readonly reason: string,
    readonly details?: unknown,
  ) {
    super(`${reason} [${code}]`);
    this.name = 'Failure';
  }
}

/** How long to wait, as a refusal for too many attempts says beside its reason. */
export interface Wait {
  secondsToWait: number;
}

/** How long somebody has to wait who tried too often; absent for all other failures. */
export const waitOf = (error: unknown): number | undefined =>
  error instanceof Failure && error.code === 429 ? (error.details as Wait | undefined)?.secondsToWait : undefined;

/** Why something failed, for people to read. */
export const reasonOf = (error: unknown): string =>
  error instanceof Failure ? error.reason : error instanceof Error ? error.message : String(error);

/** What outsiders may know of an error: the inner matter of a fault stays in the log. */
export const failureOf = (error: unknown): Failure =>
  error instanceof Failure ? error : new Failure(500, 'Internal server error');
