import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { standInFor } from '../ui/web-fonts.ts';

type Screens = 'all' | 'login' | 'booking';

/** The editions with a look of their own, where they show it, and the colour that leads in it. */
const editions: Record<string, readonly [Screens, colour: string]> = {
  ambrel: ['all', '#176347'],
  brenmark: ['all', '#93259d'],
  brix: ['all', '#505f16'],
  coradyn: ['all', '#225b93'],
  drosk: ['all', '#a52741'],
  fendrix: ['all', '#18651e'],
  fiscor: ['login', '#6c30cf'],
  gendry: ['all', '#70531a'],
  kelvaro: ['all', '#176360'],
  lumbrio: ['booking', '#9b247d'],
  marrowby: ['all', '#3a6317'],
  morvane: ['all', '#304acc'],
  nembril: ['login', '#9d3425'],
  olvetta: ['booking', '#186538'],
  pellick: ['all', '#8829b0'],
  pelluna: ['all', '#5b5b15'],
  pindor: ['all', '#1d5f7a'],
  quillor: ['all', '#a3265a'],
  rusvell: ['booking', '#216518'],
  solvane: ['booking', '#4b30cf'],
  sovik: ['booking', '#804b1e'],
  sporvik: ['booking', '#176350'],
  tarquel: ['login', '#972392'],
  veskari: ['all', '#475f16'],
  virelle: ['all', '#2756a5'],
  wexlo: ['all', '#a72732'],
  yelmora: ['all', '#186528'],
  zanthor: ['booking', '#782ec2'],
  zorrin: ['all', '#675718'],
};

interface EditionLook {
  /** The class for style sheets. */
  className: string;
  theme: PlayerTheme;
}

// The sign-in pages name the fallback theme's font, but don't load it.
standInFor(FALLBACK_THEME.newTheme.textFont);

/** The look of the players' door in an edition; until it is known which edition runs here, without a class. */
export function editionLook(editionKey: string | undefined, screen: 'login' | 'booking'): EditionLook {
  const { newTheme } = FALLBACK_THEME;
  const [, word = ''] = /^trovel-(.+)$/.exec(editionKey ?? '') ?? [];
  const [screens, colour] = (Object.hasOwn(editions, word) && editions[word]) || [];
  if (!colour || (screens !== 'all' && screens !== screen)) {
    return { className: editionKey ? 'login-screen' : '', theme: newTheme };
  }
  return { className: `login-screen-${word}`, theme: { ...newTheme, primaryButton: colour, linkButtonText: colour } };
}
