import { derivedId } from '#platform/shared/derived-ids.ts';
import { Failure } from '#platform/shared/failures.ts';
import { checkFile } from '#platform/shared/file-limits.ts';
import { type Call, parseArguments } from '#platform/shared/operation.ts';
import { directiveNamed, requestUpload, type UploadFile } from '#platform/shared/upload-directives.ts';
import { isKey, keepsContent } from './storage/file-storage.ts';
import { safeEnding } from './storage/file-types.ts';
import { fileAddress, storage } from './storage/storage.ts';

requestUpload.serve(async (call, name, file, meta) => {
  const directive = directiveNamed(name);
  if (!directive?.authorised) throw new Failure(404, `Upload directive '${name}' not found`);
  checkFile(directive, file);
  const [parsed] = parseArguments([directive.meta], [meta]);
  const chosen = await directive.authorised(call, file, parsed);
  const key = chosen.endsWith('/') ? keyIn(chosen, file, call) : chosen;
  if (!isKey(key)) throw new Failure(400, 'The file has no name that can be stored');
  if (await keepsContent(key)) throw new Failure(409, 'This file is stored already');
  return { ...storage().ticket(key, file.size), address: fileAddress(key) };
});

/** The folder with a file name that tells people what it is, that nobody can guess, and that an address can hold. */
export function keyIn(folder: string, { id, name, type }: UploadFile, { userId }: Pick<Call, 'userId'>): string {
  const readable = name
    .replace(/\.[^.]*$/, '')
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[^A-Za-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 60);
  return `${folder}${readable ? `${readable}-` : ''}${derivedId(userId ?? '', id)}${safeEnding(name, type)}`;
}
