import { z } from 'zod';
import { oneCall } from '#allowances.ts';
import { isId } from './ids.ts';

/** What operations and publications accept from outside, by the names that their argument lists use. */
export const id = z.string().refine(isId, { error: 'must be an id', abort: true });
export const text = (min = 0, max = 10_000) => z.string().min(min).max(max);
export const flag = z.boolean();
export const wholeNumber = (min = 0, max = Number.MAX_SAFE_INTEGER) => z.number().int().min(min).max(max);
export const anyNumber = z.number();
export const orNothing = <S extends z.ZodType>(schema: S) => schema.nullish();

/** A record that may hold more than is read here. All of it reaches other people's phones, so it has an end. */
export const openRecord = <Shape extends z.ZodRawShape>(shape: Shape) =>
  z.looseObject(shape).refine(record => JSON.stringify(record).length <= oneCall.openRecord, 'is too long');
