/*
 * Merges Portuguese host texts into one object; for a key in two parts, the later spread wins.
 */
import type { texts as keys } from '#core/i18n/en/hosts/index.ts';
import { checks } from './checks.ts';
import { gameleader } from './gameleader.ts';
import { menu } from './menu.ts';
import { triggers } from './triggers.ts';

export const texts: Record<keyof typeof keys, string> = { ...menu, ...checks, ...triggers, ...gameleader };
