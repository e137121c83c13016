import { type CollectionInfo, collectionNamed } from '#platform/shared/collection.ts';
import type { Heard } from '../bus.ts';
import type { Server } from '../server.ts';
import { layoutOf } from '../store/schema.ts';
import type { Changed } from '../store/transaction.ts';
import { keysAt } from './interest.ts';

/**
 * A change as other servers hear of it. The keys are those of the values that filters look for, by path: by them a server
 * sees that none of its live queries cares, without asking the database.
 */
export type Notice = [
  collection: string,
  id: string,
  version: number,
  gone: boolean,
  keys?: Readonly<Record<string, readonly string[]>>,
];

export function noticeOf({ collection, id, version, document }: Changed): Notice {
  if (!document) return [collection.name, id, version, true];
  const paths = ['_id', ...layoutOf(collection).columns.keys()];
  const keys = Object.fromEntries(paths.map(path => [path, keysAt(document, path)]));
  return [collection.name, id, version, false, keys];
}

/** Brings the changes of other servers to those who watch here. */
export async function hearNotices(server: Server, all: readonly Heard<readonly Notice[]>[]): Promise<void> {
  const { live, store } = server;
  const changes: Changed[] = [];
  const wanted = new Map<CollectionInfo, string[]>();
  for (const { payload, version } of all) {
    for (const [name, id, , gone, keys] of payload) {
      const collection = collectionNamed(name);
      if (!collection || !live.watches(collection)) continue;
      if (gone) changes.push({ collection, id, version });
      else if (live.cares(collection, id, keys)) wanted.set(collection, [...(wanted.get(collection) ?? []), id]);
      else live.newest.tell(collection, id, version);
    }
  }
  for (const [collection, ids] of wanted) {
    // A single document is read in one step.
    const [id = ''] = ids;
    const filter = ids.length === 1 ? { _id: id } : { _id: { in: ids } };
    const found = await server.run(() => store.findVersioned(collection, filter));
    for (const { version, document } of found) {
      changes.push({ collection, id: document._id, version, document });
    }
  }
  await live.publish(changes);
}
