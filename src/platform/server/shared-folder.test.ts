import { readdir, writeFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { requireSharedFolder } from './shared-folder.ts';
import { memoryDatabase, temporaryFolder } from './testing.ts';

test('servers on one database start with one folder alone, or with one that is said to take its place', async () => {
  const driver = await memoryDatabase();
  const [folder, other] = [temporaryFolder(), temporaryFolder()];
  await Promise.all([requireSharedFolder(driver, folder), requireSharedFolder(driver, folder)]);
  await requireSharedFolder(driver, folder);
  const refusal = await requireSharedFolder(driver, other).catch(failure => failure.reason);
  const [, name, file] = /write (\w+) into (.+)$/.exec(refusal) ?? [];
  await writeFile(file ?? '', name ?? '').catch(() => expect.fail(refusal));
  await requireSharedFolder(driver, other);
  await driver.close();
});

test('a first start that is killed once the database knows the folder leaves it to the next ones', async () => {
  const driver = await memoryDatabase();
  const folder = temporaryFolder();
  const query: typeof driver.query = async (...asked) => {
    await driver.query(...asked);
    throw new Error('Killed');
  };
  await expect(requireSharedFolder({ ...driver, query }, folder)).rejects.toThrow('Killed');
  await Promise.all([requireSharedFolder(driver, folder), requireSharedFolder(driver, folder)]);
  expect(await readdir(folder)).toEqual(['name']);
  await driver.close();
});
