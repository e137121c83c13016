import { once } from 'node:events';
import { createServer } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { signedAddress } from '#platform/server/storage/aws-signature.ts';

const access = { accessKeyId: 'key', secretAccessKey: 'secret', region: 'eu-west-1' };

/** Stands in for the object storage: it refuses what isn't signed with the headers that came. */
export async function objectStorage() {
  /** Some storages know no access lists for single files: there anybody reads all. */
  const readers = { areAll: false };
  /** What goes wrong with the next answers, one after the other. */
  const faults: ('is busy' | 'breaks off')[] = [];
  const objects = new Map<string, { body: Buffer; type: string | undefined; storedAt: string }>();
  const server = createServer(async (request, response) => {
    const url = new URL(request.url ?? '', `http://${request.headers.host}`);
    const given = (name: string) => url.searchParams.get(`X-Amz-${name}`) ?? '';
    const isAnybody = !given('Signature');
    if (isAnybody && !readers.areAll) return response.writeHead(403).end();
    if (isAnybody) return response.end(objects.get(url.pathname.replace('/bucket/', ''))?.body);
    const names = given('SignedHeaders').split(';');
    const headers = Object.fromEntries(names.map(name => [name, String(request.headers[name])]));
    const plain = new URL(url);
    for (const name of [...plain.searchParams.keys()]) if (name.startsWith('X-Amz-')) plain.searchParams.delete(name);
    const now = new Date(given('Date').replace(/(....)(..)(..)T(..)(..)(..)Z/, '$1-$2-$3T$4:$5:$6Z'));
    const signed = signedAddress(request.method ?? '', plain, access, {
      headers,
      now,
      seconds: Number(given('Expires')),
    });
    const body = await buffer(request).catch(() => undefined);
    if (new URL(signed).searchParams.get('X-Amz-Signature') !== given('Signature'))
      return response.writeHead(403).end('<Error><Code>Wrong</Code><Message>The signature differs</Message></Error>');
    const fault = faults.shift();
    if (fault === 'is busy') return response.writeHead(503).end('<Error><Code>SlowDown</Code></Error>');
    const key = decodeURIComponent(url.pathname.replace('/bucket/', ''));
    const found = objects.get(key);
    if (request.method === 'PUT' && body) {
      objects.set(key, { body, type: request.headers['content-type'], storedAt: new Date().toISOString() });
      return response.end();
    }
    if (request.method === 'DELETE') return response.writeHead(objects.delete(key) ? 204 : 404).end();
    if (url.searchParams.has('list-type')) {
      const after = url.searchParams.get('continuation-token') ?? '';
      const all = [...objects.keys()].sort();
      const [next, more] = all.filter(one => one.startsWith(url.searchParams.get('prefix') ?? '') && one > after);
      const entry =
        next &&
        `<Contents><Key>${next.replaceAll("'", '&#39;')}</Key><Size>${objects.get(next)?.body.length}</Size><LastModified>${objects.get(next)?.storedAt}</LastModified></Contents>`;
      return response.end(
        `<R>${entry ?? ''}${more ? `<NextContinuationToken>${next}</NextContinuationToken>` : ''}</R>`,
      );
    }
    if (!found) return response.writeHead(404).end('<Error><Code>NoSuchKey</Code></Error>');
    const [, from] = /^bytes=(\d+)-$/.exec(request.headers.range ?? '') ?? [];
    const content = found.body.subarray(Number(from ?? 0));
    response.writeHead(from ? 206 : 200, { 'content-length': content.length });
    if (fault) return response.write(content.subarray(0, content.length / 2), () => response.destroy());
    response.end(request.method === 'HEAD' ? undefined : content);
  }).listen(0);
  await once(server, 'listening');
  const address = server.address();
  const url = `http://localhost:${typeof address === 'object' && address?.port}`;
  const settings = {
    ...{ S3_BUCKET: 'bucket', S3_ENDPOINT: url },
    ...{ AWS_ACCESS_KEY_ID: access.accessKeyId, AWS_SECRET_ACCESS_KEY: access.secretAccessKey },
  };
  return { server, readers, faults, url, settings };
}
