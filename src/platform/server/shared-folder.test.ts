import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { requireSharedFolder } from './shared-folder.ts';
import { memoryDatabase, temporaryFolder } from './testing.ts';

test('servers on one database start with one folder alone, or with one that is said to take its place', async () => {
  const driver = await memoryDatabase();
  const [folder, other] = [temporaryFolder(), temporaryFolder()];
  await mkdir(folder);
  await writeFile(join(folder, 'name'), '');
  await Promise.all([requireSharedFolder(driver, folder), requireSharedFolder(driver, folder)]);
  await requireSharedFolder(driver, folder);
  const refusal = await requireSharedFolder(driver, other).catch(failure => failure.reason);
  const [, name, file] = /write (\w+) into (.+)$/.exec(refusal) ?? [];
  await writeFile(file ?? '', name ?? '').catch(() => expect.fail(refusal));
  await requireSharedFolder(driver, other);
  await driver.close();
});
