import { Failure } from './failures.ts';

/** What one way of sending files takes. */
export interface FileLimits {
  /** Any type, when absent. */
  types?: readonly string[];
  maxBytes: number;
}

/** Refuses a file that isn't taken. */
export function checkFile({ types, maxBytes }: FileLimits, { type, size }: { type: string; size: number }): void {
  if (types && !types.includes(type)) throw new Failure(415, 'Files of this type are not taken');
  if (size > maxBytes) throw new Failure(413, 'The file is too large');
  if (size === 0) throw new Failure(400, 'The file is empty');
}
