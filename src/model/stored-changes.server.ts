import { log } from '#platform/server/log.ts';
import { lock, outsidePartitions, transaction } from '#platform/server/partitions-and-locks.ts';
import { serverPart } from '#platform/server/server-parts.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { Users } from '#platform/shared/users.ts';
import { findStrangers } from './office/strangers.server.ts';
import { findForeignReceivers } from './places/foreign-receivers.server.ts';

type Changes = Readonly<Record<string, () => Promise<unknown>>>;

/**
 * Changes of documents that earlier versions stored in another way, each under a name that stays, the newest last. Each
 * runs once in a database, before the first client is let in. Instances of the version before may still be running, and
 * have to understand the result. Values that the shapes of a collection can't read are asked of the driver.
 *
 * A change holds all that it touches until it is done: it is for collections of some hundred documents. Groups, teams and
 * what else grows with play are too many for one transaction, and the server wouldn't start. A job changes those at night,
 * one by one (`nameStoredTeams`), or the shape of their field reads the older form.
 */
const storedChanges: Changes = {
  'customers who registered by themselves': findStrangers,
  'addresses of other customers': findForeignReceivers,
};

const MadeChanges = collection<Document & { name: string; made: Date }>('stored changes', { unique: ['name'] });

/** Makes the changes that this database lacks: each as a whole, or not at all, and then the server doesn't start. */
export async function makeStoredChanges(changes: Changes = storedChanges): Promise<void> {
  for (const [name, change] of Object.entries(changes)) {
    await outsidePartitions(() =>
      transaction(async () => {
        // Several instances may start at once.
        await lock('stored changes');
        if (await MadeChanges.findOne({ name })) return;
        await change();
        await MadeChanges.insert({ name, made: new Date(serverNow()) });
        // The first start of an installation finds nothing to change.
        if (await Users.count()) log(`Stored documents changed: ${name}`);
      }),
    );
  }
}

serverPart({ name: 'stored changes', start: () => makeStoredChanges() });
