import { z } from 'zod';
import { changePassword } from '#platform/shared/accounts.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { LoginAnswer } from '#platform/shared/protocol.ts';
import { read, write } from '#platform/shared/wire.ts';
import { recordCall, recordedAnswer } from '../call-records.ts';
import type { Server } from '../server.ts';
import './cookie.ts';
import './mailed-links.ts';
import './signed-in-user.ts';
import { admit, loginMethod, loginMethodNamed } from './login-methods.ts';
import { digestOf, endLogin, heldLogin, isLogin, startLogin } from './logins.ts';
import { requireChangeable } from './own-accounts.ts';
import {
  choosePassword,
  hashPassword,
  holdPassword,
  inTurnOf,
  isOldPassword,
  requirePassword,
  userByPassword,
} from './passwords.ts';
import { holdTicket } from './tickets.ts';

/** What connections and routes ask of a server's accounts. */
export class Accounts {
  constructor(readonly server: Server) {}

  /** The user of a token from an earlier login, when it still holds and no hook refuses it. */
  resume(token: string, address: string): Promise<string | undefined> {
    return this.server.run(async () => {
      const login = await heldLogin(token);
      if (!login) return undefined;
      try {
        await admit(login.userId, address, true);
        return login.userId;
      } catch (error) {
        if (error instanceof Failure) return undefined;
        throw error;
      }
    });
  }

  /**
   * A client that got no answer sends its login again, under the same id, and gets the first answer: the code with which
   * it signed in may work only once.
   */
  async login(method: string, args: unknown, address: string, id = randomId()): Promise<LoginAnswer> {
    const record = `login/${id}`;
    const signIn = async () => {
      const find = loginMethodNamed(method);
      if (!find) throw new Failure(404, `There is no login by ${method}`);
      const found = await find(args, address);
      await admit(typeof found === 'string' ? found : found.userId, address, false);
      return typeof found === 'string' ? startLogin(found) : found;
    };
    try {
      return await this.server.transaction(signIn, {}, { last: answer => recordCall(record, write(answer)) });
    } catch (error) {
      const earlier = await recordedAnswer(this.server, record);
      const held = earlier && (await this.server.run(() => heldLogin((read(earlier) as LoginAnswer).token)));
      return held || Promise.reject(error);
    }
  }

  /** Whether the login is still there: it may end before its connection could hear of that. */
  isHeld(login: string): Promise<boolean> {
    return this.server.run(() => isLogin(login));
  }

  /** Signs out all connections of this login. */
  logout(login: string): Promise<void> {
    return this.server.run(() => endLogin(login));
  }

  /** Names a login, or a browser, without telling its secret. */
  nameOf(token: string): string {
    return digestOf(token);
  }
}

const short = z.string().min(1).max(300);

loginMethod('password', z.object({ user: short, password: short }), ({ user, password }, address) =>
  userByPassword(user, password, address),
);

/** The token of an earlier login, which goes on, or one that the server made for this. */
loginMethod('token', z.object({ token: short }), async ({ token }) => {
  return (await heldLogin(token)) ?? (await holdTicket('login', token)).userId;
});

changePassword.serve(async ({ userId, server }, oldPassword, newPassword) => {
  if (!userId || !server) throw new Failure(403, 'Nobody is signed in');
  await requireChangeable(userId);
  const { checked, hashed } = await inTurnOf(server.address, async () => {
    const checked = await requirePassword(userId, oldPassword, server.address);
    if (newPassword.trim() === oldPassword.trim()) throw isOldPassword();
    return { checked, hashed: await hashPassword(newPassword) };
  });
  await holdPassword(checked);
  await choosePassword(userId, hashed, server.login);
});
