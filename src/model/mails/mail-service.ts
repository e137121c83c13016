import { orNothing, text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';

export interface MailTemplate {
  TemplateId: number;
  Name: string;
}

/** The name of an account at the e-mail service, when this server has one under it. Its keys stay on the server. */
export const getPostmarkSettings = serverOperation('getPostmarkSettings', [text()], answers<string | null>());

/** The templates of the account with this name. */
export const fetchAllPostmarkTemplates = serverOperation(
  'fetchAllPostmarkTemplates',
  [orNothing(text())],
  answers<{ data: { Templates: MailTemplate[] } }>(),
  { letsNextStart: true },
);
