import { type LookupAddress, lookup } from 'node:dns';
import { type IncomingMessage, request as requestHttp } from 'node:http';
import { request as requestHttps } from 'node:https';
import { isIP, type LookupFunction } from 'node:net';
import { Readable } from 'node:stream';
import { isPublicAddress } from './addresses.ts';
import { holdsTransaction, serverRunning } from './running.ts';

export interface OutsideRequest {
  method?: 'GET' | 'HEAD' | 'POST' | 'PUT' | 'DELETE';
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** Sent as the body in place of `body`. */
  json?: unknown;
  /** Seconds for the whole request, redirects and answer included. */
  timeoutSeconds?: number;
  /** A longer answer fails. */
  maxBytes?: number;
  /** The body is still on its way when the answer is there: it is read as it comes, never held whole. */
  streams?: boolean;
}

const mostRedirects = 5;

/** The request has arrived there, but no answer came in time: it may have been carried out, and need not be sent again. */
export class Unanswered extends Error {}

/**
 * Asks another server, whose address may come from a customer: by https, and never one of this server's own network,
 * unless a setting allows that. Fails when no answer comes; a refusal is an answer.
 */
export async function askOutside(address: string | URL, request: OutsideRequest = {}): Promise<Response> {
  const { server } = serverRunning();
  if (holdsTransaction()) throw new Error('A transaction never waits for the outside: ask before it, or in a job.');
  const { timeoutSeconds = 15 } = request;
  const sending: Sending = {
    signal: AbortSignal.timeout(timeoutSeconds * 1000),
    isFree: server.settings.private.ALLOW_PRIVATE_ADDRESSES ?? false,
  };
  try {
    return await follow(new URL(address), request, sending);
  } catch (error) {
    if (!sending.hasArrived || !sending.signal.aborted) throw error;
    const { host } = new URL(address);
    throw new Unanswered(`${host} didn’t answer within ${timeoutSeconds} seconds`, { cause: error });
  }
}

interface Sending {
  readonly signal: AbortSignal;
  /** It may reach any address. */
  readonly isFree: boolean;
  hasArrived?: boolean;
}

async function follow(first: URL, request: OutsideRequest, sending: Sending): Promise<Response> {
  const { json, maxBytes = 10_000_000, streams } = request;
  let url = first;
  let next: OutsideRequest = request;
  if (json !== undefined) {
    next = { ...next, body: JSON.stringify(json), headers: { 'content-type': 'application/json', ...next.headers } };
  }
  for (let redirects = 0; redirects <= mostRedirects; redirects++) {
    const answer = await send(url, next, sending);
    const { location } = answer.headers;
    if (!location || ![301, 302, 303, 307, 308].includes(answer.statusCode ?? 0))
      return read(answer, maxBytes, streams);
    answer.destroy();
    const target = new URL(location, url);
    next = redirected(next, answer.statusCode ?? 0, target.origin === url.origin);
    url = target;
  }
  throw new Error(`${first.host} redirects without end`);
}

/** Asks for JSON; a refusal fails. */
export async function askOutsideForJson(address: string | URL, request: OutsideRequest = {}): Promise<unknown> {
  const headers = { accept: 'application/json', ...request.headers };
  const answer = await askOutside(address, { ...request, headers });
  if (!answer.ok) throw new Error(`${new URL(address).host} answered ${answer.status}`);
  return answer.json();
}

function redirected(request: OutsideRequest, status: number, isSameOrigin: boolean): OutsideRequest {
  const becomesGet = status === 303 || (status < 303 && request.method === 'POST');
  const dropped = [...(isSameOrigin ? [] : ['authorization', 'cookie']), ...(becomesGet ? ['content-type'] : [])];
  const headers = Object.entries(request.headers ?? {}).filter(([name]) => !dropped.includes(name.toLowerCase()));
  return {
    ...request,
    headers: Object.fromEntries(headers),
    ...(becomesGet && { method: request.method === 'HEAD' ? 'HEAD' : 'GET', body: undefined }),
  };
}

/** Some sites turn away whoever doesn't say what it is. */
const usualHeaders = { 'accept-encoding': 'identity', 'user-agent': 'location-games' };

function send(url: URL, { method = 'GET', headers, body }: OutsideRequest, sending: Sending): Promise<IncomingMessage> {
  const { signal, isFree } = sending;
  sending.hasArrived = false;
  const isPlain = url.protocol === 'http:';
  if (url.protocol !== 'https:' && !(isPlain && isFree))
    throw new Error(`Only https addresses are asked, not ${url.protocol}`);
  const host = url.hostname.replace(/^\[|\]$/g, '');
  if (isIP(host) && !isFree && !isPublicAddress(host)) throw new Error(`${host} is no public address`);
  return new Promise((resolve, reject) => {
    (isPlain ? requestHttp : requestHttps)(
      url,
      {
        method,
        headers: { ...usualHeaders, ...headers },
        signal,
        // A kept connection might have been opened by code that may reach addresses that this may not.
        agent: false,
        ...(!isFree && { lookup: lookupPublic }),
      },
      resolve,
    )
      .on('error', reject)
      .on('finish', () => {
        sending.hasArrived = true;
      })
      .end(body);
  });
}

/** The connection goes to an address that was looked at, whatever the name leads to a moment later. */
const lookupPublic: LookupFunction = (name, options, callback) => {
  lookup(name, { ...options, all: true }, (error, found: LookupAddress[]) => {
    if (error) return callback(error, '');
    const [first, ...others] = found.filter(({ address }) => isPublicAddress(address));
    if (!first) return callback(new Error(`${name} leads to no public address`), '');
    if (options.all) callback(null, [first, ...others]);
    else callback(null, first.address, first.family);
  });
};

async function* refusingLonger(maxBytes: number, body: AsyncIterable<Buffer>) {
  let size = 0;
  for await (const chunk of body) {
    size += chunk.length;
    if (size > maxBytes) throw new Error(`An answer is longer than ${maxBytes} bytes`);
    yield chunk;
  }
}

async function read(answer: IncomingMessage, maxBytes: number, streams = false): Promise<Response> {
  const { statusCode: status, headersDistinct } = answer;
  const body = Readable.from(refusingLonger(maxBytes, answer));
  const whole = streams && status === 200 ? undefined : Buffer.concat(await body.toArray());
  const headers = Object.entries(headersDistinct).flatMap(([name, values = []]) =>
    values.map((value): [string, string] => [name, value]),
  );
  const content = whole ?? (Readable.toWeb(body) as ReadableStream<Uint8Array>);
  return new Response(whole?.length === 0 ? null : content, { status, headers });
}
