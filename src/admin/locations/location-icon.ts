import { storeIconOnce } from '#admin/ui/store-icon-once.ts';

/** Stores the icon chosen for a Location and gives its id. */
export const storeLocationIcon = (file: File, gameTypeId: string): Promise<string> =>
  storeIconOnce(file, 'rollout', gameTypeId);
