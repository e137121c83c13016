import type { texts as keys } from '#core/i18n/en/server/index.ts';
import { engine } from './engine.ts';
import { mails } from './mails.ts';
import { triggers } from './triggers.ts';

export const texts: Record<keyof typeof keys, string> = { ...engine, ...mails, ...triggers };
