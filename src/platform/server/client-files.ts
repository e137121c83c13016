import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import { Failure } from '#platform/shared/failures.ts';
import { sendFailure } from './http.ts';
import { serverPart } from './server-parts.ts';

/** What pages may load. Pictures, sounds, fonts and map tiles come from wherever authors and settings say. */
const contentRules = {
  'default-src': "'self'",
  'script-src': "'self' 'wasm-unsafe-eval' https://js.stripe.com",
  'style-src': "'self' 'unsafe-inline' https://fonts.googleapis.com",
  'img-src': '* data: blob:',
  'media-src': '* data: blob:',
  'font-src': '* data:',
  'connect-src': '* data: blob:',
  'worker-src': "'self' blob:",
  'frame-src':
    "'self' https://www.youtube.com https://www.youtube-nocookie.com https://player.vimeo.com https://js.stripe.com https://hooks.stripe.com",
  'object-src': "'none'",
  'base-uri': "'self'",
  'form-action': "'self'",
  'frame-ancestors': "'self'",
};

/** The rules for all that is served; `ownScripts` are the digests of the scripts that stand in the page itself. */
const pageHeaders = (ownScripts: string[]) => ({
  'content-security-policy': Object.entries(contentRules)
    .map(([kind, sources]) => [kind, sources, ...(kind === 'script-src' ? ownScripts : [])].join(' '))
    .join('; '),
  'x-content-type-options': 'nosniff',
  'referrer-policy': 'strict-origin-when-cross-origin',
});

/** The digests of the scripts that stand in a page itself, as rules name them. */
function scriptsWithin(page: string): string[] {
  const scripts = page.split('<script>').slice(1);
  const digest = (text: string) => createHash('sha256').update(text).digest('base64');
  return scripts.map(rest => `'sha256-${digest(rest.slice(0, rest.indexOf('</script>')))}'`);
}

/** The pages that the app's AR plugin opens run its own script: in a browser they must not come near anybody's login. */
const worldRules = "sandbox allow-scripts; script-src 'self' https://www.wikitude.com; object-src 'none'";

function cacheRule(path: string): string {
  // The build gives files in this folder names that change with their content.
  if (/[\\/]assets[\\/][^\\/]+$/.test(path)) return 'public, max-age=31536000, immutable';
  return /\.html(\.\w+)?$/.test(path) ? 'no-cache' : 'public, max-age=3600';
}

/** The built client: its files, compressed as the build left them, and its page for every address that it knows. */
export function serveClient(http: FastifyInstance, folder: string): void {
  const page = resolve(folder, 'index.html');
  // While somebody develops, the server may start before the first build has ended.
  const headers = pageHeaders(existsSync(page) ? scriptsWithin(readFileSync(page, 'utf8')) : []);
  http.addHook('onRequest', async ({ url }, reply) => {
    reply.headers(headers);
    if (url.startsWith('/ar/')) reply.header('content-security-policy', worldRules);
  });
  http.register(async client => {
    await client.register(fastifyStatic, {
      root: folder,
      preCompressed: true,
      cacheControl: false,
      setHeaders: (answer, path) => {
        answer.setHeader('cache-control', cacheRule(path));
        answer.setHeader('vary', 'accept-encoding');
      },
    });
    client.setNotFoundHandler((request, reply) => {
      const isPage = ['GET', 'HEAD'].includes(request.method) && !/^[^?]*\.\w+(\?|$)/.test(request.url);
      return isPage ? reply.code(200).sendFile('index.html') : sendFailure(reply, new Failure(404, 'Not found'));
    });
  });
}

serverPart({ name: 'client files', start: server => serveClient(server.http, resolve('dist/client')) });
