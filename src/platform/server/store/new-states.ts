import { createDraft, current, finishDraft, type Draft as ImmerDraft, isDraft } from 'immer';
import { type CollectionInfo, type Hooks, inShape } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { isRecord } from '#platform/shared/filters.ts';
import type { UpdateOptions } from '#platform/shared/running.ts';
import { cleaned } from '#platform/shared/wire.ts';
import { partitionName, serverRunning } from '../running.ts';

/** A new document as its collection's hooks and the bound partition make it. */
export async function toBeStored(collection: CollectionInfo, given: Document): Promise<Document> {
  const partition = partitionName(serverRunning().partition);
  const hooks = collection.hooks as unknown as Hooks;
  const isBound = collection.options.partitioned && partition !== null && !('_groupId' in given);
  const document = isBound ? { ...given, _groupId: partition } : given;
  if (!hooks.beforeInsert.length) return cleaned(document);
  const draft = createDraft(document);
  for (const hook of hooks.beforeInsert) await hook(draft as Document);
  return cleaned(finishDraft(draft) as Document);
}

export function changeOf(
  collection: CollectionInfo,
  stored: Document,
  recipe: (draft: Document) => unknown,
  options: UpdateOptions,
): { after: Document; result: unknown } {
  const before = inShape(collection, stored);
  const draft = createDraft(before) as ImmerDraft<Document>;
  const result = withoutDrafts(recipe(draft));
  for (const hook of collection.hooks.beforeUpdate as Hooks['beforeUpdate']) hook(draft, before, options);
  const after = cleaned(finishDraft(draft) as Document, before);
  if (after._id !== before._id) throw new Error(`An update of ${collection.name} changed the document's id.`);
  return { after: withChanges(stored, before, after), result };
}

/**
 * The document to store after an update: fields that this left alone stay as they are stored, however they are read.
 */
function withChanges(stored: Document, before: Document, after: Document): Document {
  if (before === stored) return after;
  if (after === before) return stored;
  const known: Partial<Record<string, unknown>> = { ...before };
  const left = Object.entries(stored).filter(([field]) => !(field in known) || field in after);
  const changed = Object.entries(after).filter(([field, value]) => value !== known[field]);
  const kept = changed.map(([field, value]) => [field, withKept(Reflect.get(stored, field), known[field], value)]);
  return Object.freeze(Object.fromEntries([...left, ...kept])) as Document;
}

/** Does the same within a changed field: in a list a newer version may have stored more than this one reads. */
function withKept(stored: unknown, before: unknown, after: unknown): unknown {
  if (before === stored) return after;
  if (after === before) return stored;
  if (Array.isArray(stored) && Array.isArray(before) && Array.isArray(after)) {
    // Some items can't be read at all, and nobody knows here which ones.
    if (stored.length !== before.length) return after;
    const known = new Map(before.map((item, i) => [item, stored[i]]));
    return Object.freeze(after.map(item => (known.has(item) ? known.get(item) : item)));
  }
  if (!isRecord(stored) || !isRecord(before) || !isRecord(after)) return after;
  const fields = Object.entries(after).map(([name, value]) => [name, withKept(stored[name], before[name], value)]);
  return Object.freeze(Object.fromEntries(fields));
}

/** The result of a recipe without parts of its draft, which ends with the update. */
function withoutDrafts(value: unknown): unknown {
  if (isDraft(value)) return current(value);
  if (Array.isArray(value)) return value.map(withoutDrafts);
  if (!isRecord(value) || Object.getPrototypeOf(value) !== Object.prototype) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, withoutDrafts(item)]));
}
