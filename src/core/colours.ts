import { colors } from './styles/palette.ts';

/**
 * The hex value of an older theme's colour class ("grey lighten-5", "yellow", "white"): white without a class, nothing
 * for a colour or shade that the palette lacks.
 */
export function translateColorToHex(colourClass: string | null | undefined): string | undefined {
  if (!colourClass) return '#FFFFFF';
  const [family = '', shade = 'base'] = colourClass.trim().split(/\s+/);
  const [row, name] = Object.hasOwn(colors.shades ?? {}, family) ? ['shades', family] : [family, shade];
  return Object.hasOwn(colors, row) && Object.hasOwn(colors[row] ?? {}, name) ? colors[row]?.[name] : undefined;
}

const twoDigits = (value: number) => value.toString(16).padStart(2, '0').slice(-2);

/** A hex colour made lighter (0.4: by two fifths) or darker (-0.5: by half). */
export function colorLuminance(hex: string, factor = 0): string {
  if (hex === 'transparent') return hex;
  let digits = hex.replace(/[^0-9a-f]/gi, '').toLowerCase();
  // Black has nothing to multiply and white no room above: both get a fixed neighbour.
  if (digits === '000000') return '#222222';
  if (digits === 'ffffff' || digits === 'fafafafa') return '#dddddd';
  if (digits.length < 6) digits = [...digits.padEnd(3, '0').slice(0, 3)].map(digit => digit + digit).join('');
  const parts = [0, 2, 4].map(at => Number.parseInt(digits.slice(at, at + 2), 16));
  return `#${parts.map(part => twoDigits(Math.round(Math.min(255, Math.max(0, part + part * factor))))).join('')}`;
}

/** A colour that depends on the text alone: a team keeps its colour on every map. */
export function stringToHex(text: string): string {
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(31, hash) + text.charCodeAt(i)) | 0;
  return `#${[0, 8, 16].map(shift => twoDigits((hash >>> shift) & 255)).join('')}`;
}

/** The hex value of an rgb() or rgba() text without its alpha; other texts come back unchanged, broken ones empty. */
export function rgb2hex(colour: string): string {
  if (!colour.startsWith('rgb')) return colour;
  const parts = /^rgba?[\s+]?\([\s+]?(\d+)[\s+]?,[\s+]?(\d+)[\s+]?,[\s+]?(\d+)/.exec(colour);
  return parts
    ? `#${parts
        .slice(1)
        .map(part => twoDigits(Number(part)))
        .join('')}`
    : '';
}

/** Red, green and blue of a hex or rgb() text, 0 to 255; nothing for other texts. */
function channels(colour: string): number[] | undefined {
  const hex = rgb2hex(colour).slice(1);
  if (!/^([0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})$/i.test(hex)) return undefined;
  const whole = hex.length < 6 ? [...hex].map(digit => digit + digit).join('') : hex;
  return [0, 2, 4].map(at => Number.parseInt(whole.slice(at, at + 2), 16));
}

function brightness(colour: string): number {
  const [red = 0, green = 0, blue = 0] = (channels(colour) ?? [255, 255, 255]).map(channel => {
    const part = channel / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** How well one colour reads on another, by the web's accessibility guidelines: 1 not at all, 21 at best, 4.5 is fair. */
export function contrast(one: string, other: string): number {
  const [dark = 0, light = 0] = [brightness(one), brightness(other)].sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

/** Dark or white text, whichever reads better on a ground. */
export const readableOn = (ground: string): string =>
  contrast('#212121', ground) >= contrast('#FFFFFF', ground) ? '#212121' : '#FFFFFF';
