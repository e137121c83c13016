import { observable, runInAction } from 'mobx';
import { useEffect, useState } from 'react';
import type { Marked } from '#core/i18n/keys.ts';
import { randomId } from '#platform/shared/ids.ts';

export interface Notice {
  kind: 'error' | 'warning' | 'success' | 'info';
  message: Marked;
  /** The data of the notice's content: its link, its theme, how long it stays. */
  options: Record<string, unknown>;
}

export interface ShownNotice extends Notice {
  readonly id: string;
  /** The time of the notice, by the clock of `performance`. */
  readonly since: number;
}

/** All notices that show, the oldest first. The screen's own host draws them and takes them away. */
export const notices = observable.array<ShownNotice>([], { deep: false });

export const noticesAtOnce = 10;

/**
 * The notices that have room. Besides errors the newest are enough: too many, as after a time in a pocket, would cover
 * the screen in turn.
 */
function withRoom(all: readonly ShownNotice[]): ShownNotice[] {
  const passing = all.filter(({ kind }) => kind !== 'error');
  const dropped = new Set(passing.slice(0, Math.max(0, all.length - noticesAtOnce)));
  return all.filter(notice => !dropped.has(notice));
}

export function showNotice(notice: Notice): string {
  const id = randomId();
  // The same success said again shows one notice, not ten.
  const isSaidAgain = ({ kind, message }: Notice) =>
    kind === 'success' && kind === notice.kind && message === notice.message;
  runInAction(() =>
    notices.replace(
      withRoom([...notices.filter(shown => !isSaidAgain(shown)), { ...notice, id, since: performance.now() }]),
    ),
  );
  return id;
}

const kinds: readonly string[] = ['error', 'warning', 'success'] satisfies Notice['kind'][];
const isKind = (kind: string | undefined): kind is Notice['kind'] => kinds.includes(kind ?? '');

/** Shows a notice after a delay, whether or not the screen that asked for it is still there. */
export function noticeLater(
  message: Marked,
  milliseconds: number,
  kind: string | undefined,
  options: Notice['options'],
): void {
  setTimeout(() => showNotice({ kind: isKind(kind) ? kind : 'info', message, options }), milliseconds);
}

/** Closes the successes of the page before, unless they are quite new: they have been read, and cover no button. */
export function closeReadSuccesses(): void {
  const isRead = ({ kind, since }: ShownNotice) => kind === 'success' && performance.now() - since > 600;
  runInAction(() => notices.replace(notices.filter(notice => !isRead(notice))));
}

export function closeNotice(id: string): void {
  runInAction(() => {
    const shown = notices.find(notice => notice.id === id);
    if (shown) notices.remove(shown);
  });
}

const millisecondsToRead = 8000;

/** Closes the notice when there was time to read it, or when its own `timeout` is over. */
export function useShortStay({ id, options }: ShownNotice): void {
  const time = typeof options.timeout === 'number' ? options.timeout : millisecondsToRead;
  const [shownAt, setShownAt] = useState<number>();
  useEffect(() => {
    const see = () => setShownAt(performance.now());
    // Nothing is drawn in a pocket, where notices pass as well.
    if (document.hidden) return see();
    // While a map opens, a slow phone draws nothing for seconds. By the second frame the first one has been seen.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(see);
    });
    return () => cancelAnimationFrame(frame);
  }, []);
  useEffect(() => {
    if (shownAt === undefined) return;
    const timer = setTimeout(() => closeNotice(id), shownAt + time - performance.now());
    return () => clearTimeout(timer);
  }, [id, time, shownAt]);
}
