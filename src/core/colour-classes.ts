import { colors } from './styles/palette.ts';
import type { OldThemeColour } from './theme.ts';

/** "grey lighten-5" → "grey-text text-lighten-5": the class that gives one part of an element a palette colour. */
const classFor = (part: 'text' | 'border' | 'stroke') => (colourClass: string | null | undefined) => {
  const [family, shade] = colourClass?.trim().split(/\s+/) ?? [];
  return [family && `${family}-${part}`, shade && `${part}-${shade}`].filter(Boolean).join(' ');
};

export const applyText = classFor('text');
export const applyBorder = classFor('border');
export const applyStroke = classFor('stroke');

type Colours = Readonly<Partial<Record<OldThemeColour, string>>>;

/** The classes that put an element into two colours of a theme: its ground, and the text on it. */
export const inColours = (theme: Colours, ground: OldThemeColour, text: OldThemeColour): string =>
  `${theme[ground] ?? ''} ${applyText(theme[text])}`;

const parts = { text: 'color', border: 'border-color', stroke: 'stroke' };

/** Themes begin with a grey that the palette lacks, and mean the darkest. */
const darkestGrey = 'darken-5';

/** The style sheet behind the colour classes: of the plain class as a ground, and of the three above. */
export function colourClassSheet(): string {
  const rules: string[] = [];
  const add = (family: string, shade: string | undefined, hex: string) => {
    rules.push(`.${family}${shade ? `.${shade}` : ''}{background-color:${hex}}`);
    for (const [part, property] of Object.entries(parts)) {
      rules.push(`.${family}-${part}${shade ? `.${part}-${shade}` : ''}{${property}:${hex}}`);
    }
  };
  for (const [family, shades] of Object.entries(colors)) {
    for (const [shade, hex] of Object.entries(shades)) {
      if (family === 'shades') add(shade, undefined, hex);
      else add(family, shade === 'base' ? undefined : shade, hex);
    }
  }
  add('grey', darkestGrey, colors.grey?.['darken-4'] ?? '');
  return rules.join('\n');
}
