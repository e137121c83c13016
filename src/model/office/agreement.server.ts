import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { globals } from '#core/globals.ts';
import { route } from '#platform/server/http.ts';
import { serverRunning } from '#platform/server/running.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { agreements, standardAgreement } from './agreement-texts.server.ts';
import { settingsOf } from './settings.server.ts';

/** The operator's own agreement, for all editions or for one: a page in the data folder. */
async function ownPage(language: string): Promise<string | undefined> {
  const { app } = publicSettings();
  const edition = globals.CUSTOM_GDPR_PROCESSING_AGREEMENTS.find(({ key }) => key === app);
  const file = `${edition?.template ?? 'processing-agreement-template'}.${language}.html`;
  return readFile(join(serverRunning().server.data, 'agreements', file), 'utf8').catch(() => undefined);
}

const style = [
  'body{margin:0 auto;max-width:42rem;padding:2rem 1.25rem 4rem;font:1rem/1.6 system-ui,sans-serif;color:#222;background:#fff;overflow-wrap:break-word;hyphens:auto}',
  'h1{font-size:clamp(1.3rem,6vw,1.75rem);line-height:1.2}h2{margin:2rem 0 .25rem;font-size:1.1rem}p{margin:0}',
].join('');

function standardPage(language: string, company: string | undefined): string {
  const { title, parties, clauses, ...names } = agreements.get(language) ?? standardAgreement;
  const { companyName, appName } = publicSettings();
  const named = parties
    .replace('__customer__', () => company || names.customer)
    .replace('__operator__', () => companyName || appName || names.operator);
  const parts = clauses.map(
    ([heading, text], i) => `<h2>${i + 1}. ${escapeHtml(heading)}</h2><p>${escapeHtml(text)}</p>`,
  );
  return [
    `<!doctype html><html lang="${agreements.has(language) ? language : 'en'}"><meta charset="utf-8">`,
    `<meta name="viewport" content="width=device-width"><title>${escapeHtml(title)}</title><style>${style}</style>`,
    `<h1>${escapeHtml(title)}</h1><p>${escapeHtml(named)}</p>${parts.join('')}</html>`,
  ].join('\n');
}

route('GET', '/processing-agreement/view/:language', async ({ params, user }) => {
  const language = /^[a-z]{2}$/.test(params.language ?? '') ? String(params.language) : 'en';
  const partition = (await user())?.group;
  const company = partition && (await settingsOf(partition))?.public?.companyName;
  const body = (await ownPage(language)) ?? standardPage(language, company);
  return { type: 'text/html; charset=utf-8', body };
});
