import type { Sending } from './sending.ts';

// Files on their way lie in the phone's own database: phones end pages to save memory, and players reload them.

const name = 'sendings';

const open = (): Promise<IDBDatabase> =>
  new Promise((opened, failed) => {
    const request = indexedDB.open(name);
    request.onupgradeneeded = () => request.result.createObjectStore(name, { keyPath: 'id' });
    request.onsuccess = () => opened(request.result);
    request.onerror = () => failed(request.error);
  });

let last: Promise<unknown> = Promise.resolve();

/** Runs changes of the database one after the other: a file that is forgotten mustn't come back. */
function inTurn<T>(run: () => Promise<T>): Promise<T> {
  const result = last.then(run, run);
  last = result;
  return result;
}

/** Opens the database for each change: a phone that was locked has lost its open ones. */
async function inStore<T>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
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
}

/** A kept file. Private windows of Safari keep bytes, but no files. */
type Kept = Sending | (Omit<Sending, 'file'> & { bytes: ArrayBuffer; fileName: string; fileType: string });

const put = (kept: Kept) => inStore('readwrite', store => store.put(kept));

/** Bytes that a page can hold beside all else: phones end one that takes more. */
const mostHeld = 30_000_000;

async function keep(sending: Sending): Promise<void> {
  try {
    await put(sending);
  } catch (error) {
    if (!('file' in sending) || sending.file.size > mostHeld) throw error;
    const { file, ...meant } = sending;
    await put({ ...meant, bytes: await file.arrayBuffer(), fileName: file.name, fileType: file.type });
  }
}

function asSent(kept: Kept): Sending {
  if (!('bytes' in kept)) return kept;
  const { bytes, fileName, fileType, ...meant } = kept;
  return { ...meant, file: new File([bytes], fileName, { type: fileType }) };
}

// A full or forbidden database keeps nobody from sending: the file is lost only if the page is, too.
const warn = (error: unknown) => console.warn(error);

/** Gives whether the file outlives the page now. */
export const keepSending = (sending: Sending): Promise<boolean> =>
  inTurn(() => keep(sending)).then(
    () => true,
    error => {
      warn(error);
      return false;
    },
  );

export const forgetSending = (id: string): Promise<unknown> =>
  inTurn(() => inStore('readwrite', store => store.delete(id))).catch(warn);

export const keptSendings = async (): Promise<Sending[]> => {
  const kept = await inTurn(() => inStore<Kept[]>('readonly', store => store.getAll())).catch(warn);
  return (kept ?? []).map(asSent);
};
