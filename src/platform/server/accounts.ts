import type { Server } from './server.ts';

export interface Login {
  userId: string;
  token: string;
  expires: Date;
}

/** What a connection asks of the accounts. */
export interface Accounts {
  /** The user of a token from an earlier login, when it still holds. The login hooks run here too. */
  resume(token: string, address: string): Promise<string | undefined>;
  /** Signs in by a password, a token or one of the other registered ways; refuses with a Failure. */
  login(method: string, args: unknown, address: string): Promise<Login>;
  /** Ends the token's login. */
  logout(token: string): Promise<void>;
}

export type MakeAccounts = (server: Server) => Accounts;
