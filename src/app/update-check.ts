import { reaction } from 'mobx';
import type { updateRequired } from '#model/places/own-group.ts';
import type { Client } from '#platform/client/client.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { remote } from '#platform/client/remote.ts';

/** Asks the server whether this build of the phone app is too old; nothing when it can't say. */
export const askForUpdate = (client: Client): Promise<boolean | undefined> =>
  remote<typeof updateRequired>('updateRequired', { client })(client.settings.build).catch(() => undefined);

/** Asks whenever the connection has come up, in the phone app alone. Gives the function that ends that. */
export function watchForUpdate(client: Client, told: (isRequired: boolean) => void): () => void {
  if (!phone.isApp) return () => {};
  return reaction(
    () => client.connection.status,
    async status => {
      const answer = status === 'connected' ? await askForUpdate(client) : undefined;
      if (answer !== undefined) told(answer);
    },
    { fireImmediately: true },
  );
}
