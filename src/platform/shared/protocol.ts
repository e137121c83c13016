import type { Change } from './changes.ts';
import type { Document } from './documents.ts';
import { publications } from './publications.ts';
import type { PublicSettings } from './settings.ts';

/**
 * What travels between a client and the server, written by `wire.ts`. Each WebSocket message is a list of frames. The
 * frames of one message are applied together: a change and the answer of the call that made it come in one message.
 */
export type ClientFrame =
  | {
      kind: 'hello';
      version: number;
      /** A token of an earlier login, resumed before anything else. */
      token?: string;
      /** Secrets of this browser, by which it is known whoever signs in. Pages of the release before send none. */
      browser?: readonly string[];
    }
  | { kind: 'login'; id: string; method: string; args: unknown }
  | { kind: 'logout'; id: string }
  /** `again`: sent before, on a connection that was lost before the answer came. */
  | { kind: 'call'; id: string; operation: string; args: unknown[]; again?: true }
  /** `again`: what it brought on an earlier connection is still shown. */
  | { kind: 'subscribe'; id: string; publication: string; args: unknown[]; again?: true }
  | { kind: 'unsubscribe'; id: string }
  | { kind: 'listen'; stream: string; event: string }
  | { kind: 'unlisten'; stream: string; event: string }
  | { kind: 'ping' };

export type ServerFrame =
  | { kind: 'welcome'; now: number; settings: PublicSettings; userId: string | null }
  /** Who is signed in on this connection from here on. */
  | { kind: 'user'; userId: string | null }
  | { kind: 'answer'; id: string; value: unknown }
  | { kind: 'refusal'; id: string; code: number | string; reason: string; details?: unknown }
  /** A query's whole result: it comes once for each query that at least one subscription of this client needs. */
  | {
      kind: 'result';
      query: string;
      collection: string;
      documents: { version: number; document: Document }[];
      /** The next changes of the query bring further documents of the result, up to the first without this. */
      more?: true;
    }
  | { kind: 'change'; query: string; changes: QueryChange[]; more?: true }
  /** No subscription of this client needs the query any more. */
  | { kind: 'forget'; query: string }
  /** Sent when all queries have their results, and again when the publication was asked anew and differs. */
  | { kind: 'ready'; id: string; queries: string[] /** Whoever asks gets the same. */; forAll?: true }
  /** The publication refused the subscription, or failed. */
  | { kind: 'ended'; id: string; code: number | string; reason: string }
  | { kind: 'event'; stream: string; event: string; payload: unknown }
  /** Servers of the version before don't tell their time here. */
  | { kind: 'pong'; now?: number };

/** `version` orders what different queries say of one document: the higher one is newer. */
export type QueryChange =
  | { id: string; version: number; put: Document }
  | { id: string; version: number; changes: Change[] }
  | { id: string; version: number; gone: true };

/** A change that a page or server of the version before would not understand raises this. */
export const protocolVersion = 1;

/** The server speaks the versions from here on: the one before as well, as long as its pages live, which is a week. */
export const oldestVersion = 1;

/** With this code the server closes the line of a page whose version it no longer speaks. */
export const outdated = 4000;

/** Where a server takes these connections. */
export const livePath = '/live';

/** Where a page leaves its login's token, so that plain links know the user too. */
export const loginCookiePath = '/login-cookie';

/** Each client subscribes to this without arguments: the account of whoever is signed in, or nothing. */
export const { signedInUser } = publications({ signedInUser: {} });

/** The answer of a login. Its token signs in again after a reload, a lost connection, and on a second server. */
export interface LoginAnswer {
  userId: string;
  token: string;
  expires: Date;
}
