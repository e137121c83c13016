/*
 * Talks to the e-mail service over HTTP, to mail with its templates and to let admins see which
 * accounts and templates there are. `sendByTemplate` only queues a job; the job later posts the
 * mail and, by the status of the answer, ends, sends the ready-made `otherwise` mail instead, or
 * throws. Both served operations check the role before they look up an account. Tokens are read
 * from the settings of the running server at each use and go out in a header alone.
 */
import { z } from 'zod';
import { job } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { type Mail, sendMail } from '#platform/server/mail.ts';
import { askOutside, askOutsideForJson } from '#platform/server/outside.ts';
import { serverRunning } from '#platform/server/running.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { fetchAllPostmarkTemplates, getPostmarkSettings, type MailTemplate } from './mail-service.ts';

/** The client of the e-mail service. */

const settings = () => serverRunning().server.settings.private;
/**
 * Undefined both where no accounts are set and where none has this name, so callers have one case
 * to handle.
 */
const accountNamed = (name: string) => settings().POSTMARK_SETTINGS?.[name];
const addressOf = (path: string) => `${settings().POSTMARK_URL ?? 'https://api.postmarkapp.com'}${path}`;
const headersOf = (token: string) => ({ accept: 'application/json', 'x-postmark-server-token': token });

const templates = z.object({ Templates: z.array(z.object({ TemplateId: z.number(), Name: z.string() })) });

async function fetchTemplates(token: string): Promise<MailTemplate[]> {
  const address = addressOf('/templates?count=500&offset=0&templateType=Standard');
  // An answer of another shape throws here, and fields that the schema doesn't name are dropped.
  return templates.parse(await askOutsideForJson(address, { headers: headersOf(token) })).Templates;
}

export interface TemplateMail {
  to: string;
  templateId: string | number;
  /** The values that the template may show. */
  model: Record<string, string>;
  /** Sent when the service refuses: it may have lost the template. */
  otherwise: Omit<Mail, 'to'>;
}

/** Sends a mail that the service composes from one of its templates, once the running transaction has committed. */
export const sendByTemplate = (mail: TemplateMail): Promise<void> => templateMail.soon(mail);

const templateMail = job<TemplateMail>(
  'template mail',
  async ({ to, templateId, model, otherwise }) => {
    const { POSTMARK_SERVER_TOKEN: token, POSTMARK_MAIL_FROM_EMAILS = [] } = accountNamed('default') ?? {};
    // With no token there is nothing to ask the service, so the mail leaves in its ready-made
    // form.
    if (!token) return sendMail({ ...otherwise, to });
    const answer = await askOutside(addressOf('/email/withTemplate'), {
      method: 'POST',
      headers: headersOf(token),
      json: {
        From: POSTMARK_MAIL_FROM_EMAILS[0] ?? settings().MAIL_FROM,
        To: to,
        TemplateId: Number(templateId),
        TemplateModel: model,
      },
    });
    if (answer.ok) return;
    // A 401 concerns the account and not this one mail, hence its own log line and its own
    // condition below.
    const isTokenRefused = answer.status === 401;
    if (isTokenRefused) log('The e-mail service refuses the token in POSTMARK_SETTINGS.default');
    // Without a mail server of our own the mail waits: the token may be put right.
    const leavesOtherwise = answer.status === 422 || (isTokenRefused && !!settings().MAIL_URL);
    // A 500 throws even with a mail server set, since the service may recover; a 422 would be the
    // same at each try, so it never gets here.
    if (!leavesOtherwise) throw new Error(`The e-mail service answered ${answer.status}`);
    if (!isTokenRefused) log('The e-mail service refused a template', { templateId, answer: await answer.text() });
    return sendMail({ ...otherwise, to });
  },
  { outside: 'mail service', attempts: 55 },
);

const admins = ['root', 'admin'] as const;

getPostmarkSettings.serve(async (call, name) => {
  await requireRole(call, admins, 403, 'getPostmarkSettings - Unauthorized');
  // Gives back the name and not the token; null stands for an unknown name as well as for an
  // account without a token.
  return accountNamed(name)?.POSTMARK_SERVER_TOKEN ? name : null;
});

fetchAllPostmarkTemplates.serve(async (call, name) => {
  await requireRole(call, admins, 403, 'fetchAllPostmarkTemplates - Unauthorized');
  const token = accountNamed(name ?? '')?.POSTMARK_SERVER_TOKEN;
  refuseUnless(!!token, 404, 'There are no such e-mail settings');
  return { data: { Templates: await fetchTemplates(token) } };
});
