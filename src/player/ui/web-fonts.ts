import type { NewTheme } from '#core/theme.ts';
import { addFontSheet } from '#ui/font-sheet.ts';

/** Fetches the fonts of a theme. */
export function loadFonts({ headerFont, textFont }: NewTheme): void {
  if (!headerFont || !textFont) return;
  addFontSheet({ family: [...new Set([headerFont, textFont])].map(family => `${family}:400,700`).join('|') });
}
