/*
 * Plays the e-mail service on the local machine, with the statuses on which the client decides:
 * 401 for a wrong token, 422 for a missing sender or any template but 7. The returned settings
 * lead a server here, and `sent` is the live list that grows with each accepted mail.
 */
import Fastify from 'fastify';

interface TemplateMail {
  From?: string;
  To: string;
  TemplateId: number;
  TemplateModel: Record<string, string>;
}

/** A small e-mail service for tests and developers, with one template. It keeps what it is to send. */
export async function startMailService(port = 0) {
  const token = 'local';
  const sent: TemplateMail[] = [];
  const http = Fastify({ forceCloseConnections: true });
  // Runs before both routes; replying here ends the request, so they needn't look at the token.
  http.addHook('onRequest', async (request, reply) => {
    if (request.headers['x-postmark-server-token'] !== token) return reply.code(401).send({ ErrorCode: 10 });
  });
  http.get('/templates', async () => ({ TotalCount: 1, Templates: [{ TemplateId: 7, Name: 'Welcome' }] }));
  http.post<{ Body: TemplateMail }>('/email/withTemplate', async ({ body }, reply) => {
    if (!body.From) return reply.code(422).send({ ErrorCode: 300 });
    if (body.TemplateId !== 7) return reply.code(422).send({ ErrorCode: 1101 });
    sent.push(body);
    return { To: body.To };
  });
  // Port 0 takes any free port, so the address, and the settings with it, exist only after this.
  const url = await http.listen({ port, host: '127.0.0.1' });
  const account = { POSTMARK_SERVER_TOKEN: token, POSTMARK_MAIL_FROM_EMAILS: ['games@example.com'] };
  const settings = { POSTMARK_URL: url, POSTMARK_SETTINGS: { default: account } };
  return { settings, sent, close: () => http.close() };
}
