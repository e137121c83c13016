import { unzipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { moveImageS3 } from '#core/stored-pictures.server.ts';
import { dataURLToBlob, fittedSize, srcToFile } from './images.ts';
import { teamsSpreadsheet } from './teams-spreadsheet.ts';

test.each([
  [4000, 3000, 2560, 2560, [2560, 1920]],
  [3000, 4000, 2560, 2560, [1920, 2560]],
  [3000, 3000, 2560, 2560, [2560, 2560]],
  [100, 80, 2560, 2560, [100, 80]],
  [400, 100, 300, 100, [300, 75]],
])('a picture of %d × %d within %d × %d becomes %j', (width, height, maxWidth, maxHeight, size) => {
  expect(fittedSize(width, height, maxWidth, maxHeight)).toEqual(size);
});

test('data addresses become files', async () => {
  const plain = dataURLToBlob('data:text/plain,abc');
  expect([plain.type, await plain.text()]).toEqual(['text/plain', 'abc']);
  const file = srcToFile('data:image/jpeg;base64,/9j/', 'photo.jpg');
  expect([file.type, file.name]).toEqual(['image/jpeg', 'photo.jpg']);
  expect([...new Uint8Array(await file.arrayBuffer())]).toEqual([0xff, 0xd8, 0xff]);
});

const picture = 'https://elsewhere.s3.eu-west-1.amazonaws.com/content/my%20photo.png';

test('a picture of another bucket moves, with its address', async () => {
  const copyPublicFile = vi.fn(async () => {});
  expect(await moveImageS3(picture, { bucket: 'own', copyPublicFile })).toBe(picture.replace('elsewhere', 'own'));
  expect(copyPublicFile).toHaveBeenCalledExactlyOnceWith(picture, 'content/my photo.png');
  const refused = { bucket: 'own', copyPublicFile: () => Promise.reject(new Error('gone')) };
  expect(await moveImageS3(picture, refused)).toBe(picture);
});

test.each([
  [undefined],
  ['https://own.s3.amazonaws.com/a.png'],
  ['https://intranet.example.com/secret.txt'],
  ['http://elsewhere.s3.amazonaws.com/a.png'],
])('the address %s stays, and nothing is fetched', async address => {
  const copyPublicFile = vi.fn(async () => {});
  expect(await moveImageS3(address, { bucket: 'own', copyPublicFile })).toBe(address);
  expect(copyPublicFile).not.toHaveBeenCalled();
});

test('the spreadsheet of logins has a row a team, all of them under the filter', async () => {
  const teams = [
    { teamName: '=1+1 & <b>', teamPlayerCount: 4, teamPIN: '0123', teamAccessCode: 'ABC234' },
    { teamName: 'Foxes', teamPlayerCount: 3, teamPIN: '9999' },
  ];
  const files = unzipSync(new Uint8Array(await (await teamsSpreadsheet(teams)).arrayBuffer()));
  const text = (name: string) => new TextDecoder().decode(files[name]);
  const sheet = text('xl/worksheets/sheet1.xml');
  expect(text('xl/workbook.xml')).toContain('name="Inloggegevens"');
  expect(sheet).toMatch(/<\/sheetData><autoFilter ref="A1:D3"\/>/);
  expect(sheet.match(/<row /g)).toHaveLength(3);
  expect(sheet).not.toContain('<f>');
  expect(Object.keys(files).map(text).join()).toContain('0123');
});
