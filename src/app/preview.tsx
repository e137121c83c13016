import { observable, runInAction, when } from 'mobx';
import { createRoot } from 'react-dom/client';
import { i18n, textsReady } from '#core/i18n/i18n.ts';
import { memoryHistory } from '#platform/client/history.ts';
import { createPageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import { demoPhone } from '#player/preview/demo-phone.ts';
import { demoConnection } from '#player/preview/demo-server.ts';
import { stayInPreview } from '#player/preview/example-pages.ts';
import { Preview } from '#player/preview/preview.tsx';
import { type ExamplePage, hear, type PreviewNews, type PreviewWish, say } from '#ui/theme-preview.ts';
import { PlayerFrame } from './player-frame.tsx';
import { startRouter } from './router.ts';
import { keepLanguage } from './start.tsx';

/**
 * Starts the players' interface within the theme editor: with the editor's settings and wishes, and with no server,
 * login, storage or history of its own.
 */
export async function startPreview(): Promise<void> {
  const wish = observable.box<PreviewWish | undefined>(undefined, { deep: false });
  // A preview that is opened by itself has no editor to listen to.
  const editor = () => (window.parent === window ? undefined : window.parent);
  const tell = (news: PreviewNews) => say(editor(), news);
  hear<PreviewWish>(editor, wanted => runInAction(() => wish.set(wanted)));
  tell('ready');
  await when(() => wish.get() !== undefined);
  const wished = () => wish.get() as PreviewWish;

  const { settings, language } = wished();
  Object.assign(phone, demoPhone);
  const client = createPageClient({ WebSocket: demoConnection(settings), storage: memoryStorage(), tab: undefined });
  keepLanguage(client);
  i18n.setLanguage(language);
  startRouter(stayInPreview, memoryHistory());
  await textsReady('office');
  createRoot(document.getElementById('root') as HTMLElement).render(
    <PlayerFrame>
      <Preview wish={wished} opened={(opened: ExamplePage) => tell({ opened })} />
    </PlayerFrame>,
  );
}
