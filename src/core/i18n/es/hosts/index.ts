import type { texts as keys } from '#core/i18n/en/hosts/index.ts';
import { console } from './console.ts';

export const texts: Record<keyof typeof keys, string> = { ...console };
