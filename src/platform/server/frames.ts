import { isRecord } from '#platform/shared/filters.ts';
import type { ClientFrame } from '#platform/shared/protocol.ts';

type Check = (value: unknown) => boolean;

const name: Check = value => typeof value === 'string' && value.length > 0 && value.length <= 200;
const list: Check = value => Array.isArray(value) && value.length <= 20;
const anything: Check = () => true;
const maybe =
  (check: Check): Check =>
  value =>
    value === undefined || value === null || check(value);

const checks: Record<ClientFrame['kind'], Record<string, Check>> = {
  hello: { version: value => typeof value === 'number', token: maybe(name) },
  login: { id: name, method: name, args: anything },
  logout: { id: name },
  call: { id: name, operation: name, args: list, again: maybe(value => typeof value === 'boolean') },
  subscribe: { id: name, publication: name, args: list, again: maybe(value => typeof value === 'boolean') },
  unsubscribe: { id: name },
  listen: { stream: name, event: name },
  unlisten: { stream: name, event: name },
  ping: {},
};

/** Whether a client said something that the server can take apart safely. */
export function isClientFrame(value: unknown): value is ClientFrame {
  if (!isRecord(value) || typeof value.kind !== 'string' || !Object.hasOwn(checks, value.kind)) return false;
  return Object.entries(checks[value.kind as ClientFrame['kind']]).every(([field, check]) => check(value[field]));
}
