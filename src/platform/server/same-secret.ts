import { timingSafeEqual } from 'node:crypto';

/** Compares secrets in a time that doesn't tell how much of a guess was right. */
export function isSameSecret(given: string | Uint8Array, right: string | Uint8Array): boolean {
  const [one, other] = [Buffer.from(given), Buffer.from(right)];
  return one.length === other.length && timingSafeEqual(one, other);
}
