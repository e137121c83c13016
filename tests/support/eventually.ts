import { vi } from 'vitest';

/** Waits until the check passes, and gives what it returns. A slow machine gets its time. */
export const eventually = <T>(check: () => T | Promise<T>): Promise<T> =>
  vi.waitFor(check, { timeout: 60_000, interval: 20 });
