import { lock, transaction } from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { Users } from '#platform/shared/users.ts';
import { TrovelRoot } from '../partitions.ts';

/** Every partition that a customer ever got: mails and files still name one after its customer has gone. */
const Partitions = collection<Document & { partition: string; customerName: string; created: Date }>('partitions');

/** Whether there is, or ever was, a customer in this database. */
export const hadCustomers = async (): Promise<boolean> => (await Partitions.count()) > 0;

/** The words of a name, run together: "Café Brücke B.V." becomes "CafeBruckeBV". */
const readable = (name: string): string =>
  name
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .split(/[^A-Za-z0-9]+/)
    .map(word => word.charAt(0).toUpperCase() + word.slice(1))
    .join('')
    .slice(0, 40) || 'Customer';

/** Gives a new customer its data space. Its id is made of the customer's name, and no customer ever had it before. */
export const newPartition = (customerName: string): Promise<string> =>
  transaction(async () => {
    await lock('partitions');
    const name = readable(customerName);
    for (let number = 1; ; number++) {
      const partition = number === 1 ? name : `${name}${number}`;
      // The storage of files may take capital and small letters for the same.
      const _id = partition.toLowerCase();
      const isTaken = _id === TrovelRoot.toLowerCase() || (await Partitions.findOne(_id));
      if (isTaken || (await Users.findOne({ group: partition }))) continue;
      await Partitions.insert({ _id, partition, customerName, created: new Date(serverNow()) });
      return partition;
    }
  });
