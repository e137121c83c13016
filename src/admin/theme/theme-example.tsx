/*
 * Shows the preview in an iframe and keeps it up to date by messages. The preview reports that it
 * is ready, or which page was opened in it; this side answers with the complete state to show.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { NewTheme } from '#core/theme.ts';
import { pageClient } from '#platform/client/page.ts';
import { type ExamplePage, hear, type PreviewNews, type PreviewWish, previewPath, say } from '#ui/theme-preview.ts';
import { openPage } from './example-page.ts';

interface ThemeExampleProps {
  newTheme: NewTheme;
  currentPage: ExamplePage;
  showNotifications: boolean;
}

/** The players' own screens in a theme that nobody has saved yet. */
export const ThemeExample = observer(({ newTheme, currentPage, showNotifications }: ThemeExampleProps) => {
  const frame = useRef<HTMLIFrameElement>(null);
  // The preview may load again: browsers take the graphics away from pages that rest.
  const [loads, setLoads] = useState(0);
  const language = i18n.getLanguage() ?? 'en';
  const { settings } = pageClient();
  // Subscribes once per mount, and what hear returns serves as the cleanup. The window is looked
  // up through a function, because the frame may not have one yet.
  useEffect(() => {
    return hear<PreviewNews>(
      () => frame.current?.contentWindow,
      news => (news === 'ready' ? setLoads(count => count + 1) : openPage(news.opened)),
    );
  }, []);
  // Nothing goes out before the first 'ready'. As loads is a dependency, a later 'ready' sends the
  // whole wish again even if no value has changed.
  useEffect(() => {
    if (!loads) return;
    const wish: PreviewWish = { newTheme, page: currentPage, showNotifications, language, settings };
    say(frame.current?.contentWindow, wish);
  }, [loads, newTheme, currentPage, showNotifications, language, settings]);
  return <iframe ref={frame} src={previewPath} title={i18n.__('admin_theme_preview')} />;
});
