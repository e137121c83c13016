import { engine } from './engine.ts';
import { mails } from './mails.ts';
import { triggers } from './triggers.ts';

export const texts = { ...engine, ...mails, ...triggers };
