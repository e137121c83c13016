import { gameleader } from './gameleader.ts';
import { menu } from './menu.ts';

export const texts = { ...menu, ...gameleader };
