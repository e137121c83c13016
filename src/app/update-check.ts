import { reaction } from 'mobx';
import type { Client } from '#platform/client/client.ts';
import { phone } from '#platform/client/phone/phone.ts';

/** Asks the server whether this build of the phone app is too old. Nothing is known when it can't say. */
export const askForUpdate = (client: Client): Promise<boolean | undefined> =>
  client.callByName('updateRequired', client.settings.build).then(
    answer => answer === true,
    () => undefined,
  );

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
