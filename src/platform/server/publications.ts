import type { z } from 'zod';
import type { Document } from '#platform/shared/documents.ts';
import type { Argument, Publication, TypeOf } from '#platform/shared/publications.ts';
import type { User } from '#platform/shared/users.ts';
import type { Source } from './live/engine.ts';

/** The person for whom a publication is asked. */
export interface Reader {
  readonly userId: string | null;
  /** The account as it stands; when it changes, the publication is asked again. */
  readonly user: User | undefined;
  /** Gives the documents now and has the publication asked again whenever they change. */
  watch(source: Source): Promise<Document[]>;
  /** Has the publication asked again at a time, as after midnight: pages stay open for days. */
  holdsUntil(time: number): void;
}

type Answer = Promise<readonly Source[]> | readonly Source[];
type Types = Readonly<Record<string, Argument>>;
type SchemasOf<A extends Types> = { readonly [Name in keyof A]: z.ZodType };
/** The arguments that a publication takes; none at all where a schema refuses what subscribers may give. */
type Taking<A extends Types, S extends SchemasOf<A>> = {
  readonly [Name in keyof A]: TypeOf<A[Name]> extends z.input<S[Name]> ? unknown : never;
};

export interface Published {
  readonly schemas: readonly z.ZodType[];
  /** Takes the arguments in the order of their schemas. */
  answer(reader: Reader, args: readonly unknown[]): Answer;
}

const served = new Map<string, Published>();

/**
 * What subscribers of this publication get: queries with the fields that this reader may see. It runs outside
 * partitions, so each query says by its filter whose documents it gives. Whoever may see nothing gets no queries: after
 * a refusal nobody would hear of a right that comes later.
 */
export function publication<A extends Types, const S extends SchemasOf<A>>(
  { publicationName, argumentNames }: Publication<A>,
  schemas: S & Taking<A, S>,
  answer: (reader: Reader, args: { readonly [Name in keyof A]: z.output<S[Name]> }) => Answer,
): void {
  if (served.has(publicationName)) throw new Error(`There are two publications named ${publicationName}.`);
  served.set(publicationName, {
    schemas: argumentNames.map(name => schemas[name]),
    answer: (reader, args) =>
      answer(
        reader,
        Object.fromEntries(argumentNames.map((name, i) => [name, args[i]])) as Parameters<typeof answer>[1],
      ),
  });
}

export const publicationNamed = (name: string): Published | undefined => served.get(name);
