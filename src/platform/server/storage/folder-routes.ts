import { Readable } from 'node:stream';
import fastifyStatic from '@fastify/static';
import type { FastifyRequest } from 'fastify';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import type { Server } from '../server.ts';
import { isSigned } from '../signing.ts';
import { isKey, isOpen, keepsContent } from './file-storage.ts';
import { fileType } from './file-types.ts';
import type { FolderStorage } from './folder-storage.ts';

/** Milliseconds after which a line that brings nothing is given up. */
const patience = 60_000;

/** Headers by which a stored file can't act as a page of this application, whatever it holds. */
const harmless = {
  'content-security-policy': "default-src 'none'; sandbox",
  'x-content-type-options': 'nosniff',
  // Pages of the phone app have another origin, and draw these pictures into 3D scenes.
  'access-control-allow-origin': '*',
  'cross-origin-resource-policy': 'cross-origin',
};

type FileRequest = FastifyRequest<{ Params: { '*': string }; Querystring: Record<string, string | undefined> }>;

/** Hands the folder's files out, with ranges for videos, and takes in what a ticket allows. */
export function serveFolder(server: Server, storage: FolderStorage): void {
  server.http.register(
    async http => {
      await http.register(fastifyStatic, { root: storage.folder, serve: false });
      // A file's bytes go to the disk as they come.
      http.removeAllContentTypeParsers();
      http.addContentTypeParser('*', (_request, body, done) => done(null, body));

      http.get('/*', (request: FileRequest, reply) => {
        const key = request.params['*'];
        reply.headers(harmless);
        if (!isKey(key) || !isOpen(key)) return reply.code(404).type('text/plain').send('Not found');
        const { type, isShown } = fileType(key);
        reply.type(type);
        if (!isShown) reply.header('content-disposition', 'attachment');
        // A key can get another file, so an old copy is looked at again, but never waited for.
        reply.header('cache-control', 'public, max-age=604800, stale-while-revalidate=31536000');
        return reply.sendFile(key, { contentType: false, cacheControl: false, index: false });
      });

      http.options('/*', (_request, reply) =>
        reply
          .headers({
            ...harmless,
            'access-control-allow-methods': 'PUT',
            'access-control-allow-headers': 'content-type',
          })
          .header('access-control-max-age', '86400')
          .code(204)
          .send(),
      );

      http.put('/*', async (request: FileRequest, reply) => {
        reply.headers(harmless);
        try {
          await server.run(() => receive(storage, request));
          return await reply.code(201).send();
        } catch (error) {
          if (!(error instanceof Failure) || typeof error.code !== 'number') throw error;
          // The rest of a refused file isn't wanted.
          return reply.code(error.code).header('connection', 'close').type('text/plain').send(error.reason);
        }
      });
    },
    { prefix: '/files' },
  );
}

/** Leads from the addresses that files had in the folder to where they lie since they moved: records go on naming them. */
export function leadOn(server: Server, base: string): void {
  server.http.get('/files/*', (request: FileRequest, reply) => {
    const key = request.params['*'];
    reply.headers(harmless);
    if (!isKey(key) || !isOpen(key)) return reply.code(404).type('text/plain').send('Not found');
    return reply.header('cache-control', 'public, max-age=86400').redirect(`${base}/${key}`);
  });
}

async function receive(storage: FolderStorage, { params, query, headers, raw }: FileRequest): Promise<void> {
  const key = params['*'];
  const length = Number(query.length);
  const until = Number(query.until);
  if (!isKey(key) || !isSigned(query.signature, 'upload', key, length, until)) {
    throw new Failure(403, 'This upload was not allowed');
  }
  if (until < serverNow() / 1000) throw new Failure(403, 'This upload was allowed earlier, but not any more');
  if (headers['content-type'] !== fileType(key).type) throw new Failure(415, 'The file has another type than was said');
  if (headers['content-length'] && Number(headers['content-length']) !== length) throw wrongLength();
  raw.setTimeout(patience);
  const content = async function* () {
    yield* exactly(length, raw);
    // This comes last: somebody may have approved the file while the new one was on its way.
    if ((await storage.length(key)) !== undefined && (await keepsContent(key))) throw new IsStored();
  };
  await storage.put(key, Readable.from(content())).catch(error => {
    if (!(error instanceof IsStored)) throw error;
  });
}

/** Ends an upload that would take the place of a file whose content has to stay. Its sender hears that it is stored. */
class IsStored extends Error {}

const wrongLength = () => new Failure(413, 'The file has another length than was said');

async function* exactly(length: number, body: AsyncIterable<Buffer>) {
  let left = length;
  for await (const chunk of body) {
    left -= chunk.length;
    if (left < 0) break;
    yield chunk;
  }
  if (left) throw wrongLength();
}
