import { plugins, type ScannerError } from './app-plugins.ts';
import type { Scanner } from './types.ts';

const isCancelled = ({ code, name }: ScannerError) => code === 6 || /canceled/i.test(name ?? '');

function scannerPlugin() {
  const { QRScanner } = plugins();
  if (!QRScanner) throw new Error('The app has no scanner');
  return QRScanner;
}

/** Web views draw the page's transparent parts only after a change of the whole. */
function redraw(): void {
  const { style } = document.body;
  style.display = 'none';
  setTimeout(() => {
    style.display = '';
  }, 100);
}

export const appScanner: Scanner = {
  async open() {
    const scanner = scannerPlugin();
    await new Promise<void>((done, failed) => scanner.prepare(error => (error ? failed(error) : done())));
    const status = await new Promise(resolve => scanner.show(resolve));
    redraw();
    if (!status) throw new Error('The camera does not show');
  },
  scan: () =>
    new Promise((done, failed) => {
      scannerPlugin().scan((error, text) => {
        if (error && !isCancelled(error)) failed(error);
        else done(error ? undefined : text);
      });
    }),
  async switchLight() {
    const scanner = scannerPlugin();
    const { lightEnabled } = await new Promise<{ lightEnabled: boolean }>(resolve => scanner.getStatus(resolve));
    if (lightEnabled) scanner.disableLight();
    else scanner.enableLight();
    return !lightEnabled;
  },
  close: () =>
    new Promise(done => {
      const { QRScanner } = plugins();
      if (QRScanner) QRScanner.destroy(() => done());
      else done();
    }),
};
