import type { texts as keys } from '#core/i18n/en/hosts/index.ts';
import { gameleader } from './gameleader.ts';
import { menu } from './menu.ts';

export const texts: Record<keyof typeof keys, string> = { ...menu, ...gameleader };
