import { storeIcon } from '#ui/icons.ts';

/** Pictures that have been sent: after a refusal the next try needs them again. */
const sent = new WeakMap<File, string>();

/** Gives the id under which a chosen picture is stored, and stores it only the first time. */
export async function once(file: File, store: () => Promise<string>): Promise<string> {
  const id = sent.get(file) ?? (await store());
  sent.set(file, id);
  return id;
}

/** Stores a chosen icon and gives its id. */
export const storeIconOnce = (file: File, folder: string, gameTypeId?: string): Promise<string> =>
  once(file, () => storeIcon(file, folder, gameTypeId));
