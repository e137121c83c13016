import { chromium } from 'playwright-core';
import { findChromium } from '../../scripts/programs.mjs';

export function launchChromium() {
  return chromium.launch({
    // Without a path Playwright takes the browser that the test command has fetched.
    executablePath: findChromium(),
    args: [
      // With these, maps draw without a graphics card.
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      // Camera and microphone give a test picture and a tone.
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      // Nothing but the page under test reaches for the network.
      '--disable-quic',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
    ],
  });
}
