import type { ThemeFields } from '#core/theme.ts';
import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';

export type { NewTheme } from '#core/theme.ts';

/** The look of the player interface. */
export interface Theme extends PartitionedDocument, ThemeFields {}

export const Themes = collection<Theme>('Themes', { partitioned: true, indexes: ['name'] });

// The operator's oldest "Default" theme dresses everything that has no other.
export const isFallback = { name: { contains: 'Default' } };
export const oldest = { sort: { createdAt: 1 }, limit: 1 } as const;

export const fallbackTheme = (): Theme | undefined => Themes.live.findOne(isFallback, oldest);

/** The theme with that id, else the fallback: nobody waits for one that is gone. Ask once the themes have loaded. */
export const themeOrFallback = (id: string | null | undefined): Theme | undefined =>
  Themes.live.findOne(id) ?? fallbackTheme();
