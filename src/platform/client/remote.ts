import { type Operation, type OperationOptions, operationNamed } from '#platform/shared/operation.ts';
import type { Client } from './client.ts';
import { pageClient } from './page.ts';

interface RemoteOptions extends Pick<OperationOptions, 'sendOnce'> {
  /** Another client than the page's. */
  client?: Client;
}

/**
 * An operation for pages that have to load quickly: by its name and type alone, without its schemas. It runs on the
 * server alone, unless another part of the page has loaded the whole operation. `sendOnce` has to be repeated here.
 *
 *     const getTheme = remote<typeof import('#model/office/theme-operations.ts').getTheme>('getTheme');
 */
export const remote =
  <Op extends Operation<never, unknown>>(name: string, { client, ...options }: RemoteOptions = {}) =>
  (...args: Parameters<Op>): ReturnType<Op> => {
    const operation = operationNamed(name) ?? { operationName: name, options };
    return (client ?? pageClient()).call(operation as Operation<unknown[]>, ...args) as ReturnType<Op>;
  };
