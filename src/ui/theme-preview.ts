import type { PublicSettings } from '#core/settings.ts';
import type { NewTheme } from '#core/theme.ts';

// The theme editor shows the players' own screens in a frame: a page of its own, with a game made up for it. The two
// speak by messages.

/** The path of the page in the frame. */
export const previewPath = '/theme-preview';

/** The screens on which a theme is seen: the map (also as "compass"), an assignment, the chat, the settings. */
export type ExamplePage = 'main' | 'compass' | 'items' | 'chat' | 'general';

/** The editor's wish for the preview. It says all of it whenever something changes. */
export interface PreviewWish {
  newTheme: NewTheme | undefined;
  page: ExamplePage;
  showNotifications: boolean;
  language: string;
  settings: PublicSettings;
}

/** The messages of the preview: it has loaded and waits for a wish, or somebody has opened another page in it. */
export type PreviewNews = 'ready' | { opened: ExamplePage };

export const say = <Message>(to: Window | null | undefined, message: Message): void =>
  to?.postMessage(message, location.origin);

/** Hears what one other window of this application says. Gives the function that ends that. */
export function hear<Message>(from: () => Window | null | undefined, heard: (message: Message) => void): () => void {
  const listener = ({ origin, source, data }: MessageEvent) => {
    if (origin === location.origin && source !== null && source === from()) heard(data);
  };
  window.addEventListener('message', listener);
  return () => window.removeEventListener('message', listener);
}
