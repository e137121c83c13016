/** Milliseconds after which a line on which nothing has moved is dead, whatever it says. */
const patience = 45_000;

/**
 * Phones take up to a megabyte from the page at once and say no more while it leaves, on the thinnest line 3 KB a second.
 */
const patienceWithTaken = (size: number) => patience + Math.min(size, 1_000_000) / 3;

/**
 * Puts a file to an address and gives the status of the answer, 0 when none came. Browsers tell only of an
 * XMLHttpRequest how much they have sent; Node.js has none, and no thin lines.
 */
export const putFile: typeof putByRequest = (...args) =>
  typeof XMLHttpRequest === 'undefined' ? putByFetch(...args) : putByRequest(...args);

function putByRequest(
  url: string,
  headers: Record<string, string>,
  file: Blob,
  onProgress: (sent: number) => void,
  signal: AbortSignal,
): Promise<number> {
  return new Promise(resolve => {
    const request = new XMLHttpRequest();
    const abort = () => request.abort();
    let timer = setTimeout(abort, patience);
    request.open('PUT', url);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.upload.onprogress = ({ loaded }) => {
      clearTimeout(timer);
      timer = setTimeout(abort, loaded < file.size ? patience : patienceWithTaken(file.size));
      onProgress(Math.min(loaded / file.size, 1));
    };
    request.onloadend = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', abort);
      resolve(request.status);
    };
    signal.addEventListener('abort', abort);
    request.send(file);
  });
}

const putByFetch: typeof putByRequest = async (url, headers, body, onProgress, signal) => {
  try {
    const { status } = await fetch(url, { method: 'PUT', headers, body, signal });
    onProgress(1);
    return status;
  } catch {
    return 0;
  }
};
