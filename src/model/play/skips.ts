import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';

/** No fixed fields: players' phones may add records, nothing reads them. */
export interface Skip extends Document {
  [field: string]: unknown;
}

export const Skips = collection<Skip>('Skips');
