import type { Operation } from '#platform/shared/operation.ts';
import type { Client } from './client.ts';
import { pageClient } from './page.ts';

/**
 * An operation for pages that have to load quickly: by its name and type alone, without its schemas. It runs on the
 * server alone, unless another part of the page has loaded the whole operation.
 *
 *     const getTheme = remote<typeof import('#model/office/theme-operations.ts').getTheme>('getTheme');
 */
export const remote =
  <Op extends Operation<never, unknown>>(name: string, client?: Client) =>
  (...args: Parameters<Op>): ReturnType<Op> =>
    (client ?? pageClient()).callByName(name, ...args) as ReturnType<Op>;
