import type { z } from 'zod';
import type { Document } from '#platform/shared/documents.ts';
import type { User } from '#platform/shared/users.ts';
import type { Source } from './live/engine.ts';

/** The person for whom a publication is asked. */
export interface Reader {
  readonly userId: string | null;
  /** The account as it stands; when it changes, the publication is asked again. */
  readonly user: User | undefined;
  /** Gives the documents now and has the publication asked again whenever they change. */
  watch(source: Source): Promise<Document[]>;
}

type Schemas = readonly z.ZodType[];
type Outputs<S extends Schemas> = { -readonly [I in keyof S]: z.output<S[I]> };

export interface Publication {
  readonly name: string;
  readonly schemas: Schemas;
  readonly answer: (reader: Reader, ...args: never[]) => Promise<readonly Source[]> | readonly Source[];
}

const publications = new Map<string, Publication>();

/**
 * What subscribers of this name get: queries with the fields that this reader may see. It runs outside partitions, so
 * each query says by its filter whose documents it gives. Arguments are positional, as the screens pass them. Whoever
 * may see nothing gets no queries: after a refusal nobody would hear of a right that comes later.
 */
export function publication<const S extends Schemas>(
  name: string,
  schemas: S,
  answer: (reader: Reader, ...args: Outputs<S>) => Promise<readonly Source[]> | readonly Source[],
): void {
  if (publications.has(name)) throw new Error(`There are two publications named ${name}.`);
  publications.set(name, { name, schemas, answer: answer as Publication['answer'] });
}

export const publicationNamed = (name: string): Publication | undefined => publications.get(name);
