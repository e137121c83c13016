import { z } from 'zod';
import { text } from './arguments.ts';
import type { FileLimits } from './file-limits.ts';
import { isId } from './ids.ts';
import { answers, type Call, serverOperation } from './operation.ts';

const uploadFile = z.object({
  /** The sending's id, drawn by the client: the same one leads to the same place, however often it is tried. */
  id: z.string().refine(isId),
  name: text(0, 1000),
  type: text(0, 200),
  size: z.number().int().min(0),
});

/** What a client tells of a file before it sends it. */
export type UploadFile = z.infer<typeof uploadFile>;

/** Where a client may put the one file that it asked for. */
export interface UploadTicket {
  url: string;
  headers: Record<string, string>;
  /** The address at which everybody finds the file afterwards. */
  address: string;
}

interface Limits<S extends z.ZodType> extends FileLimits {
  /** What the client says about the file, beside the file itself. */
  meta: S;
}

/** Gives the key for the file, or the folder for it with a "/" at its end; refuses with a Failure. */
type Authorise<Meta> = (call: Call, file: UploadFile, meta: Meta) => string | Promise<string>;

export interface UploadDirective<S extends z.ZodType = z.ZodType> extends Limits<S> {
  readonly name: string;
  /** Says who may upload, and where to: in a file of the server. */
  authorise(authorise: Authorise<z.output<S>>): void;
  readonly authorised?: Authorise<z.output<S>>;
}

const directives = new Map<string, UploadDirective>();

/** One way of sending files straight to the storage, with limits that both sides hold to. */
export function uploadDirective<S extends z.ZodType>(name: string, limits: Limits<S>): UploadDirective<S> {
  if (directives.has(name)) throw new Error(`There are two upload directives named ${name}.`);
  const directive: UploadDirective<S> & { authorised?: Authorise<z.output<S>> } = {
    name,
    ...limits,
    authorise(authorise) {
      directive.authorised = authorise;
    },
  };
  directives.set(name, directive as unknown as UploadDirective);
  return directive;
}

export const directiveNamed = (name: string): UploadDirective | undefined => directives.get(name);

export const requestUpload = serverOperation(
  'requestUpload',
  [text(1, 100), uploadFile, z.unknown()],
  answers<UploadTicket>(),
  { letsNextStart: true },
);
