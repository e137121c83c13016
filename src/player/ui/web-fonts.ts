import { fontFamilies } from '#core/styles/font-families.ts';
import type { NewTheme } from '#core/theme.ts';
import { addFontSheet } from '#ui/font-sheet.ts';

/** The sans-serif letters of today's phones and computers, which run equally wide, and those of others. */
const ownLetters = {
  400: ['Arial', 'Roboto', 'Roboto Regular', 'Helvetica Neue', 'Liberation Sans', 'DejaVu Sans'],
  700: ['Arial Bold', 'Roboto Bold', 'Helvetica Neue Bold', 'Liberation Sans Bold', 'DejaVu Sans Bold'],
};

const stoodInFor = new Set<string>();

/**
 * Has the phone's own letters appear under the name of a web font until that is here, and where it never comes. They
 * run as wide, so that nothing moves. Where both are there, the later rule counts: the font's own.
 */
export function standInFor(family: string): void {
  if (stoodInFor.has(family)) return;
  stoodInFor.add(family);
  const face = (weight: keyof typeof ownLetters) => `@font-face {
    font-family: ${JSON.stringify(family)};
    font-weight: ${weight};
    src: ${ownLetters[weight].map(name => `local("${name}")`).join(', ')};
    size-adjust: ${fontFamilies[family] ?? 100}%;
  }`;
  const style = document.createElement('style');
  style.textContent = face(400) + face(700);
  document.head.append(style);
}

/** Fetches the fonts of a theme. */
export function loadFonts({ headerFont, textFont }: NewTheme): void {
  if (!headerFont || !textFont) return;
  const families = [...new Set([headerFont, textFont])];
  families.forEach(standInFor);
  addFontSheet({ family: families.map(family => `${family}:400,700`).join('|') });
}
