import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import { loginCookiePath } from '#platform/shared/protocol.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { serverRunning } from '../running.ts';
import { serverPart } from '../server-parts.ts';

const cookie = 'login';
const days = 90;

/** The token of the login that this browser's page has. */
export const tokenOfRequest = ({ headers }: Pick<FastifyRequest, 'headers'>): string | undefined =>
  new RegExp(`(?:^|; *)${cookie}=([A-Za-z0-9]+)`).exec(headers.cookie ?? '')?.[1];

/** Who follows a plain link, for example to a download. */
export async function userOfRequest(request: Pick<FastifyRequest, 'headers' | 'ip'>): Promise<User | undefined> {
  const token = tokenOfRequest(request);
  const userId = token && (await serverRunning().server.accounts.resume(token, request.ip));
  return userId ? Users.findOne(userId) : undefined;
}

const attributes = (request: FastifyRequest, seconds: number) =>
  // A link in a mail may lead to a download, but no other site can send a form in this user's name.
  `; Path=/; Max-Age=${seconds}; HttpOnly; SameSite=Lax${request.protocol === 'https' ? '; Secure' : ''}`;

const body = z.object({ token: z.string().regex(/^[A-Za-z0-9]{1,200}$/) });

serverPart({
  name: 'login cookie',
  start(server) {
    // Browsers let other sites post texts and forms here, but not JSON.
    server.http.post(loginCookiePath, async (request, reply) => {
      const { success, data } = body.safeParse(request.body);
      if (!success) return reply.code(400).send();
      const isHeld = await server.accounts.resume(data.token, request.ip);
      if (!isHeld) return reply.code(403).send();
      const value = `${cookie}=${data.token}${attributes(request, days * 24 * 60 * 60)}`;
      return reply.header('set-cookie', value).code(204).send();
    });
    server.http.delete(loginCookiePath, (request, reply) =>
      reply
        .header('set-cookie', `${cookie}=${attributes(request, 0)}`)
        .code(204)
        .send(),
    );
  },
});
