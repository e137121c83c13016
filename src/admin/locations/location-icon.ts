import { storeIcon } from '#core/icons.ts';

/** Pictures that have been sent: after a refusal the next try needs them again. */
const sent = new WeakMap<File, string>();

/** Stores the icon chosen for a Location and gives its id. */
export async function storeLocationIcon(file: File, gameTypeId: string): Promise<string> {
  const id = sent.get(file) ?? (await storeIcon(file, 'rollout', gameTypeId));
  sent.set(file, id);
  return id;
}
