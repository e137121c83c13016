import { gameleader } from './gameleader.ts';

export const texts = { ...gameleader };
