/*
 * A page with one button that shows a live counter, and a few functions on the global object for a
 * test to call from outside. The button reads the counter from the client's live documents, while
 * scan and upload each run one whole operation and return a plain result.
 */
import '../../src/older-browsers.ts';
import { observer } from 'mobx-react-lite';
import encodeQR from 'qr';
import { createRoot } from 'react-dom/client';
import { createPageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { Upload } from '#platform/client/upload.ts';
import { Counters, counter, rise } from '../support/counting.ts';
import { showToCamera } from '../support/shown-code.ts';
import { testVideos } from './test-videos.ts';

const client = createPageClient();

/** Shows the counter as it stands, and raises it at a tap. */
const Counter = observer(() => {
  const isReady = useSubscriptions([counter()]);
  // Undefined until the document has arrived, which is why the text depends on isReady.
  const count = Counters.live.findOne('one')?.count;
  return (
    <button type="button" onClick={() => rise('page')}>
      {isReady ? `${count} ${client.connection.status}` : 'loading'}
    </button>
  );
});
createRoot(document.body.appendChild(document.createElement('main'))).render(<Counter />);

Object.assign(globalThis, {
  phone,
  async scan(text: string) {
    showToCamera(encodeQR(text, 'raw'));
    await phone.scanner.open();
    const found = await phone.scanner.scan();
    await phone.scanner.close();
    // Counted after the close, so a video element left behind shows up as a number above zero.
    return [found, document.querySelectorAll('video').length];
  },
  // Progress ends at 1, so the default of 2 is never reached and the upload runs to its end.
  async upload(megabytes: number, abortAt = 2) {
    const upload = new Upload(testVideos, undefined);
    const seen: number[] = [];
    const file = new File([new Uint8Array(megabytes * 1e6)], 'film.mov', { type: 'video/quicktime' });
    const sending = upload.send(file, sent => {
      seen.push(sent);
      if (sent >= abortAt) upload.abort();
    });
    // A failed or aborted upload gives its error code in place of the address, so the caller gets
    // a result either way.
    const address = await sending.catch(({ code }) => code);
    return { address, seen };
  },
});
