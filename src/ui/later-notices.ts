import { type Notice, surroundings } from './surroundings.ts';

const kinds: readonly string[] = ['error', 'warning', 'success'] satisfies Notice['kind'][];
const isKind = (kind: string | undefined): kind is Notice['kind'] => kinds.includes(kind ?? '');

/** Shows a notice after a delay, whether or not the screen that asked for it is still there. */
export function noticeLater(
  message: string,
  milliseconds: number,
  kind: string | undefined,
  options: Notice['options'],
): void {
  setTimeout(() => surroundings().notify({ kind: isKind(kind) ? kind : 'info', message, options }), milliseconds);
}
