import type { ThemeFields } from '#core/theme.ts';
import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';

export type { NewTheme } from '#core/theme.ts';

/** The look of the player interface. */
export interface Theme extends PartitionedDocument, ThemeFields {}

export const Themes = collection<Theme>('Themes', { partitioned: true, indexes: ['name'] });
