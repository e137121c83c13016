import type { NewTheme } from '#core/theme.ts';

/** Fetches the fonts of a theme. Until they are here, and without a connection, texts show in the phone's own. */
export function loadFonts({ headerFont, textFont }: NewTheme): void {
  if (!headerFont || !textFont) return;
  const families = [...new Set([headerFont, textFont])].map(family => `${family}:400,700`).join('|');
  const address = `https://fonts.googleapis.com/css?${new URLSearchParams({ family: families, display: 'swap' })}`;
  const isKnown = [...document.styleSheets].some(({ href }) => href === address);
  if (isKnown || document.querySelector(`link[href="${address}"]`)) return;
  document.head.append(Object.assign(document.createElement('link'), { rel: 'stylesheet', href: address }));
}
