import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readDeployment } from './settings.ts';
import { temporaryFolder } from './testing.ts';

test('settings come from a file or a variable; what can not be right stops the start without showing secrets', () => {
  expect(readDeployment({ SETTINGS_JSON: '{}' })).toMatchObject({
    data: 'data',
    port: 3000,
    settings: { public: {}, private: {} },
  });
  const folder = temporaryFolder();
  mkdirSync(folder);
  const file = join(folder, 'settings.json');
  writeFileSync(file, '\uFEFF{ "public": { "SERVER_URL": "https://games.example" } }');
  const settings = { public: { SERVER_URL: 'https://games.example' }, private: {} };
  expect(readDeployment({ SETTINGS: file }).settings).toEqual(settings);
  expect(readDeployment({ SETTINGS_JSON: JSON.stringify(settings) }).settings).toEqual(settings);

  expect(() => readDeployment({ SETTINGS: join(folder, 'missing.json') })).toThrow('missing.json');
  expect(() => readDeployment({ SETTINGS_JSON: '{"private":{"MAIL_URL":"secret"' })).toThrow(/^((?!secret).)*$/);
  expect(() => readDeployment({ SETTINGS_JSON: '{"app":"x"}' })).toThrow('"public" and "private"');
  expect(() => readDeployment({ SETTINGS: folder })).toThrow(`The settings in ${folder} can't be read`);
  expect(() => readDeployment({ PORT: 'http' })).toThrow('PORT');
  expect(readDeployment({ PORT: '' }).port).toBe(3000);
  // Such a server had its records beside the code: another folder would be a new, empty system.
  expect(() => readDeployment({ DATA: '' })).toThrow(`write DATA=${process.cwd()} to go on`);
});
