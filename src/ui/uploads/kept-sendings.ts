import type { Sending } from './sending.ts';

// What is on its way lies in the phone's own database: phones end pages to save memory, and players reload them.

const name = 'sendings';

const open = (): Promise<IDBDatabase> =>
  new Promise((opened, failed) => {
    const request = indexedDB.open(name);
    request.onupgradeneeded = () => request.result.createObjectStore(name, { keyPath: 'id' });
    request.onsuccess = () => opened(request.result);
    request.onerror = () => failed(request.error);
  });

let last: Promise<unknown> = Promise.resolve();

/** One after the other, and opened each time: a phone that was locked has lost its open databases. */
function inStore<T>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const run = async () => {
    const database = await open();
    try {
      return await new Promise<T>((done, failed) => {
        const transaction = database.transaction(name, mode);
        const request = work(transaction.objectStore(name));
        transaction.oncomplete = () => done(request.result);
        transaction.onabort = () => failed(transaction.error);
      });
    } finally {
      database.close();
    }
  };
  const result = last.then(run, run);
  last = result;
  return result;
}

// A full or forbidden database keeps nobody from sending: the file is lost only if the page is, too.
const warn = (error: unknown) => console.warn(error);

export const keepSending = (sending: Sending): Promise<unknown> =>
  inStore('readwrite', store => store.put(sending)).catch(warn);

export const forgetSending = (id: string): Promise<unknown> =>
  inStore('readwrite', store => store.delete(id)).catch(warn);

export const keptSendings = async (): Promise<Sending[]> =>
  (await inStore<Sending[]>('readonly', store => store.getAll()).catch(warn)) ?? [];
