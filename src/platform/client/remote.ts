import { type Operation, type OperationOptions, operationNamed } from '#platform/shared/operation.ts';
import type { CallId, Client } from './client.ts';
import { pageClient } from './page.ts';

interface RemoteOptions extends Pick<OperationOptions, 'sendOnce'> {
  /** Another client than the page's. */
  client?: Client;
  /** For a call that may be made again after a reload and counts once: see `callOnce` of the client. */
  callId?: CallId;
}

/**
 * An operation for pages that have to load quickly: by its name and type alone, without its schemas. It runs on the
 * server alone, unless another part of the page has loaded the whole operation. `sendOnce` has to be repeated here.
 *
 *     const getTheme = remote<typeof import('#model/office/theme-operations.ts').getTheme>('getTheme');
 */
export const remote =
  <Op extends Operation<never, unknown>>(name: string, { client, callId, ...options }: RemoteOptions = {}) =>
  (...args: Parameters<Op>): ReturnType<Op> => {
    const operation = (operationNamed(name) ?? { operationName: name, options }) as Operation<unknown[]>;
    const through = client ?? pageClient();
    const answer = callId ? through.callOnce(callId, operation, ...args) : through.call(operation, ...args);
    return answer as ReturnType<Op>;
  };
