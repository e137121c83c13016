import { console } from './console.ts';

export const texts = { ...console };
