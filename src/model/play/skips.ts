import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';

/** Records that phones of older versions left here, without fixed fields. Nothing adds or reads them. */
export interface Skip extends Document {
  [field: string]: unknown;
}

export const Skips = collection<Skip>('Skips');
