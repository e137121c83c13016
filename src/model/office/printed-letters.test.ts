import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { create, type Font } from 'fontkit';
import { expect, test } from 'vitest';
import { unprintedLetters } from './printed-letters.ts';
import { emptyDetails } from './purchases.ts';

const unprinted = (firstName: string) => unprintedLetters({ ...emptyDetails, firstName });

test('letters that invoices can’t show are named, each once', () => {
  expect(unprinted('Łukasz Đặng Ελένη Жуков ẞ ș ő Nguyễn “O’Neill” – №1 €')).toEqual([]);
  expect(unprinted('上海 Acme 上 🎉 กี')).toEqual(['上', '海', '🎉', 'กี']);
});

test('the font holds all others', () => {
  const { resolve } = createRequire(import.meta.url);
  const fonts = ['400Regular', '600SemiBold'].map(
    weight => create(readFileSync(resolve(`@expo-google-fonts/inter/${weight}/Inter_${weight}.ttf`))) as Font,
  );
  const lacking = Array.from({ length: 0x3000 - 0x20 }, (_, i) => i + 0x20).filter(
    code => !unprinted(String.fromCharCode(code)).length && !fonts.every(font => font.hasGlyphForCodePoint(code)),
  );
  expect(lacking.map(code => code.toString(16))).toEqual([]);
});
