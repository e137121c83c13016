import { autorun, when } from 'mobx';
import { createRoot } from 'react-dom/client';
import { deploymentLanguages } from '#core/globals.ts';
import { bindLanguage, i18n, textsReady } from '#core/i18n/i18n.ts';
import { languageOf, languageTag } from '#core/i18n/text-languages.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { Client } from '#platform/client/client.ts';
import { loadPatiently } from '#platform/client/load-patiently.ts';
import { createPageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { deviceStorage } from '#platform/client/storage.ts';
import { interfaceLanguage } from '#ui/client-state.ts';
import { ConnectionError } from '#ui/connection-error.tsx';
import { followKeys } from '#ui/key-focus.ts';
import { LatePart } from '#ui/late-part.tsx';
import { CentredLoading } from '#ui/layouts.tsx';
import { currentPage } from '#ui/navigation.ts';
import { announcePages } from './announce-pages.ts';
import { App, preparePage } from './app.tsx';
import { followLogins } from './login-hooks.ts';
import { followMissingFiles } from './missing-files.ts';
import { returnFocus } from './return-focus.ts';
import { startRouter } from './router.ts';
import { followTranslation } from './translated-page.ts';

/**
 * The account's own language once that is known, else the browser's where the deployment has it, else its default. What a
 * customer's players read doesn't count.
 */
function chooseLanguage({ settings, user }: Client): void {
  const language = languageOf(navigator.language);
  i18n.setLanguage(
    user?.adminLanguage ?? (deploymentLanguages().includes(language) ? language : settings.DEFAULT_LANG),
  );
}

export function keepLanguage({ state }: Client): void {
  bindLanguage({
    get: () => state.get(interfaceLanguage),
    set: language => state.set(interfaceLanguage, language),
  });
  autorun(() => {
    document.documentElement.lang = languageTag(i18n.getLanguage() ?? 'en');
  });
}

function makeRoomForKeyboard(): void {
  phone.shrinkForKeyboard?.(() => {
    window.scrollTo(0, window.innerHeight);
    document.getElementById('lower')?.scrollTo(0, window.innerHeight);
  });
}

/** Follows a link of a mail: it leads to the start page, with its purpose behind the "#". */
async function followHash(): Promise<void> {
  // The hash is read first: the login that a page resumes may lead elsewhere at once.
  const { hash } = location;
  if (hash) await (await loadPatiently(() => import('./account-links.ts'))).followAccountLink(hash);
}

/** Until the texts are here the page shows what came with it, and a way on when they are late. */
async function withWayOn(loading: Promise<void>): Promise<void> {
  const place = document.body.appendChild(document.createElement('div'));
  place.className = 'besideFirstPaint';
  const root = createRoot(place);
  root.render(<LatePart />);
  await loading;
  root.unmount();
  place.remove();
}

export async function start(): Promise<void> {
  const client = createPageClient();
  followMissingFiles(client);
  followTranslation();
  keepLanguage(client);
  chooseLanguage(client);
  startRouter();
  followKeys();
  // The page loads while the texts and the connection are on their way.
  preparePage(currentPage().name);
  void followHash();
  window.addEventListener('hashchange', followHash);
  followLogins(client);
  void phone.ready.then(makeRoomForKeyboard);

  const root = createRoot(document.getElementById('root') as HTMLElement);
  await withWayOn(textsReady());
  root.render(
    <div className="first-connection" style={themeProvider.background(null)}>
      <ConnectionError />
      <CentredLoading />
    </div>,
  );
  // The server's settings decide about languages, editions and more.
  await when(() => client.connection.status === 'connected');
  const { settings } = client;
  chooseLanguage(client);
  if (settings.customApp) deviceStorage.setItem('customApp', settings.customApp);
  announcePages();
  returnFocus();
  root.render(<App />);
}
