import { checks } from './checks.ts';
import { gameleader } from './gameleader.ts';
import { menu } from './menu.ts';
import { triggers } from './triggers.ts';

export const texts = { ...menu, ...checks, ...triggers, ...gameleader };
