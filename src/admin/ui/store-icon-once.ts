import { storeIcon } from '#core/icons.ts';

/** Pictures that have been sent: after a refusal the next try needs them again. */
const sent = new WeakMap<File, string>();

/** Stores a chosen icon and gives its id. */
export async function storeIconOnce(file: File, folder: string, gameTypeId?: string): Promise<string> {
  const id = sent.get(file) ?? (await storeIcon(file, folder, gameTypeId));
  sent.set(file, id);
  return id;
}
