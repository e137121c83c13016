import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';

/** No fixed fields: what phones of older versions left here. Nothing adds or reads them. */
export interface Skip extends Document {
  [field: string]: unknown;
}

export const Skips = collection<Skip>('Skips');
