import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';

const folder = fileURLToPath(new URL('.', import.meta.url));
const sources = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(file =>
  /(?<!\.test)\.ts$/.test(file),
);

/** The settings that any file of the code declares for one part, each with its comment. */
function settingsOf(part: 'PublicSettings' | 'PrivateSettings'): string[] {
  const declared = new RegExp(`^( *)(?:export )?interface ${part} \\{\\n([\\s\\S]*?)^\\1\\}`, 'gm');
  const field = /(?:\/\*\*\s((?:(?!\*\/)[\s\S])*?)\s*\*\/\s*)?^ *(\w+)\?: ([^\n]+);$/gm;
  return sources
    .flatMap(file => [...readFileSync(folder + file, 'utf8').matchAll(declared)])
    .flatMap(([, , body = '']) => [...body.matchAll(field)])
    .map(([, comment = '', name, type]) => {
      const why = comment
        .replace(/^\s*\* ?/gm, '')
        .replace(/\s+/g, ' ')
        .trim();
      return `- \`${name}\`: ${`\`${type}\``}${why && `. ${why}`}`;
    })
    .sort((a, b) => a.localeCompare(b, 'en'));
}

test('the page of settings names each setting that the code reads; `npx vitest run settings-page -u` writes it anew', async () => {
  const page = [
    '# Settings',
    '',
    'Each setting that the code reads, written from the code itself. [operating.md](operating.md) shows how they are given, and which ones a real installation needs.',
    '',
    '## Public: every phone and browser gets them',
    '',
    ...settingsOf('PublicSettings'),
    '',
    '## Private: they stay on the server',
    '',
    ...settingsOf('PrivateSettings'),
    '',
  ];
  await expect(page.join('\n')).toMatchFileSnapshot('../docs/settings.md');
});
