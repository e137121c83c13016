import type { IncomingHttpHeaders } from 'node:http';
import { Readable } from 'node:stream';
import type { FastifyError, FastifyInstance, FastifyReply, FastifyRequest, HTTPMethods } from 'fastify';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { Failure, failureOf } from '#platform/shared/failures.ts';
import type { User } from '#platform/shared/users.ts';
import { tokenOfRequest, userOfRequest } from './accounts/cookie.ts';
import { isOnePersons } from './accounts/own-accounts.ts';
import { callerAddress } from './addresses.ts';
import { customerNetworkOf } from './guesses.ts';
import { logFault } from './log.ts';
import { spaceOfAccount } from './partitions-and-locks.ts';
import { percentEncoded } from './percent-encoded.ts';
import type { Server } from './server.ts';
import { serverPart } from './server-parts.ts';

export interface RouteRequest {
  /** The parts of the address by the names that the path gives them after a ":". */
  readonly params: Readonly<Record<string, string>>;
  readonly query: Readonly<Record<string, string | undefined>>;
  readonly headers: IncomingHttpHeaders;
  readonly body: unknown;
  readonly address: string;
  /** Who is signed in on the page from which the link was followed. */
  user(): Promise<User | undefined>;
}

export interface RouteAnswer {
  type: string;
  /** The answer's content. A generator may read documents and files while it is being sent. */
  body: string | Uint8Array | AsyncIterable<string | Uint8Array>;
  /** The answer is saved under this name instead of shown. */
  fileName?: string;
  status?: number;
  headers?: Record<string, string>;
}

type Handler = (request: RouteRequest) => RouteAnswer | Promise<RouteAnswer>;

interface RouteOptions {
  /** The body stays the text that came, whatever it is: for a signature over it. */
  keepsBody?: boolean;
}

const routes: { method: HTTPMethods; path: string; handler: Handler; options: RouteOptions }[] = [];

/** Answers plain requests, such as links to downloads. A Failure becomes a short page with its reason. */
export function route(method: HTTPMethods, path: string, handler: Handler, options: RouteOptions = {}): void {
  routes.push({ method, path, handler, options });
}

type AnyRequest = FastifyRequest<{ Params: Record<string, string>; Querystring: Record<string, string | undefined> }>;

async function answer(server: Server, handler: Handler, request: AnyRequest, reply: FastifyReply): Promise<unknown> {
  const { params, query, headers, body } = request;
  const address = callerAddress(request);
  const user = await server.run(() => userOfRequest(request));
  const binding = { userId: user?._id ?? null, partition: user ? spaceOfAccount(user) : null };
  const given = { params, query, headers, body, address, user: async () => user };
  // Two hundred phones of a group share its account, and each has a login of its own.
  const signedIn = user && ((await isOnePersons(user)) ? user._id : tokenOfRequest(request));
  // Strangers wait in line for each path alone: another server that a handler asks may ask this one meanwhile.
  const who = signedIn ?? `${customerNetworkOf(address)} ${request.routeOptions.url}`;
  const found = await server.pace.inTurn(who, address, binding.userId, () => server.run(() => handler(given), binding));
  reply
    .code(found.status ?? 200)
    .headers({ 'cache-control': 'no-store', ...found.headers })
    .type(found.type);
  if (found.fileName !== undefined) reply.header('content-disposition', attachment(found.fileName));
  if (typeof found.body === 'string' || found.body instanceof Uint8Array) return reply.send(found.body);
  return reply.send(Readable.from(boundSteps(server, binding, found.body), { objectMode: false }));
}

/** Answers a request that failed: the inner matter of a fault stays in the log. */
function failed(error: FastifyError | Failure, request: FastifyRequest, reply: FastifyReply): FastifyReply {
  if (!(error instanceof Failure)) {
    const { statusCode = 500, message } = error;
    if (statusCode < 500) return sendFailure(reply, new Failure(statusCode, message));
    logFault('A request failed', error, { path: request.routeOptions.url });
  }
  return sendFailure(reply, failureOf(error));
}

/** Runs a generated body, which is made while it is sent, in the same binding as the rest of the answer. */
async function* boundSteps<T>(server: Server, binding: Parameters<Server['run']>[1], body: AsyncIterable<T>) {
  const steps = body[Symbol.asyncIterator]();
  try {
    for (;;) {
      const { done, value } = await server.run(() => steps.next(), binding);
      if (done) return;
      yield value;
    }
  } catch (error) {
    // The receiver sees a download that broke off, never one that looks whole.
    logFault('An answer broke off', error);
    throw error;
  } finally {
    await steps.return?.();
  }
}

export function sendFailure(reply: FastifyReply, { code, reason }: Failure): FastifyReply {
  const status = typeof code === 'number' && code >= 400 && code < 600 ? code : 400;
  const head = '<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">';
  return reply
    .code(status)
    .header('cache-control', 'no-store')
    .type('text/html; charset=utf-8')
    .send(`${head}<title>${status}</title><p>${escapeHtml(reason)}</p>`);
}

function attachment(name: string): string {
  const plain = name.replace(/[^\w .()-]/g, '_');
  return `attachment; filename="${plain}"; filename*=UTF-8''${percentEncoded(name)}`;
}

function keepBodies(http: FastifyInstance): void {
  http.removeAllContentTypeParsers();
  http.addContentTypeParser('*', { parseAs: 'string' }, async (_request: unknown, body: string) => body);
}

serverPart({
  name: 'http routes',
  start(server) {
    server.http.setErrorHandler(failed);
    server.http.addHook('onRequest', request => server.pace.hear(callerAddress(request)));
    for (const { method, path: url, handler, options } of routes) {
      const add = (http: FastifyInstance) =>
        http.route({
          method,
          url,
          handler: (request, reply) => answer(server, handler, request as AnyRequest, reply),
        });
      if (!options.keepsBody) add(server.http);
      else {
        server.http.register(async http => {
          keepBodies(http);
          add(http);
        });
      }
    }
  },
});
