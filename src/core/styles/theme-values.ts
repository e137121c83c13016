import { contrast, readableOn } from '../colours.ts';
import { FALLBACK_THEME } from '../fallback-theme.ts';
import type { NewTheme, NewThemeColour } from '../theme.ts';

/** What screens hand to styles: a theme's `newTheme`, with the theme's `_id` or without; nothing before it has loaded. */
export type PlayerTheme = (NewTheme & { _id?: string }) | null | undefined;

/** A text colour that reads well on the ground of another field. */
type Readable = { on: NewThemeColour };

/**
 * The stand-ins for colours that a theme lacks, so that old themes stay of one piece: another of its colours, a text
 * colour that reads on its ground, or ("fallback") the fallback theme's.
 */
const standIns: Record<NewThemeColour, NewThemeColour | Readable | 'fallback' | '#888'> = {
  background: 'fallback',
  backgroundSecond: 'background',
  headingText: { on: 'background' },
  subtitleText: 'headingText',
  text: { on: 'background' },
  primaryButton: 'fallback',
  primaryButtonLabel: { on: 'primaryButton' },
  secondaryButton: 'primaryButton',
  secondaryButtonLabel: { on: 'secondaryButton' },
  tertiaryButton: 'fallback',
  tertiaryButtonLabel: { on: 'tertiaryButton' },
  linkButton: 'tertiaryButton',
  linkButtonText: { on: 'linkButton' },
  mapButton: 'primaryButton',
  mapButtonLabel: { on: 'mapButton' },
  positionTrackingButton: 'fallback',
  positionTrackingButtonLabel: { on: 'positionTrackingButton' },
  positionTrackingButtonLabelActive: 'primaryButton',
  logoBox: 'primaryButton',
  gpxTrack: '#888',
  compassBackground: 'background',
  compassButton: 'mapButton',
  compassArrow: 'headingText',
  compassText: 'headingText',
  propertyBoxBackground: 'assignmentBoxBackground',
  propertyBoxValueBackground: 'propertyBoxBackground',
  propertyBoxLabel: { on: 'propertyBoxBackground' },
  assignmentBoxBackground: 'fallback',
  assignmentBoxHeader: { on: 'assignmentBoxBackground' },
  assignmentBoxText: { on: 'assignmentBoxBackground' },
  inputFieldBackground: 'fallback',
  inputFieldText: { on: 'inputFieldBackground' },
  slider: 'backgroundSecond',
  sliderText: { on: 'slider' },
  sliderActive: 'primaryButton',
  sliderActiveText: { on: 'sliderActive' },
  chatReceived: 'assignmentBoxBackground',
  chatReceivedText: { on: 'chatReceived' },
  chatSent: 'primaryButton',
  chatSentText: { on: 'chatSent' },
  chatInputField: 'inputFieldBackground',
  chatInputFieldText: { on: 'chatInputField' },
  chatTimestamp: 'subtitleText',
  soundPlayerBackground: 'assignmentBoxBackground',
  soundPlayerProgress: 'primaryButton',
  soundPlayerText: { on: 'soundPlayerBackground' },
  soundPlayerButton: 'primaryButton',
  alert: 'fallback',
  alertSuccess: 'fallback',
  alertWarning: 'fallback',
  alertError: 'fallback',
  alertText: { on: 'alert' },
  alertSuccessText: { on: 'alertSuccess' },
  alertWarningText: { on: 'alertWarning' },
  alertErrorText: { on: 'alertError' },
  alertLinkText: 'alertText',
  alertLinkSuccessText: 'alertSuccessText',
  alertLinkWarningText: 'alertWarningText',
  alertLinkErrorText: 'alertErrorText',
  validationError: 'fallback',
  validationErrorText: { on: 'validationError' },
  locationLoader: 'fallback',
  locationLoaderText: { on: 'locationLoader' },
};

// Customers typed these values, and they go into style texts: anything but a colour or a font's name is as good as none.
const isColour = (value: unknown): value is string =>
  typeof value === 'string' &&
  /^(#([0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})|rgba?\([\d\s.,%/]+\)|transparent)$/i.test(value);
const isFontName = (value: unknown): value is string =>
  typeof value === 'string' && /^[\p{L}\p{N}][\p{L}\p{N} -]{0,60}$/u.test(value);

/** A colour of the theme, or what stands in for it. */
export function themeColour(theme: PlayerTheme, field: NewThemeColour | Readable): string {
  if (typeof field === 'object') return readableOn(themeColour(theme, field.on));
  const own = theme?.[field];
  if (isColour(own)) return own;
  const standIn = standIns[field];
  if (!theme || standIn === 'fallback') return FALLBACK_THEME.newTheme[field];
  return standIn === '#888' ? standIn : themeColour(theme, standIn);
}

/** A font of the theme as a style names it. */
export function themeFont(theme: PlayerTheme, field: 'headerFont' | 'textFont'): string {
  const own = theme?.[field];
  const name = isFontName(own) ? own : FALLBACK_THEME.newTheme[field];
  // Without quotes, no word of a family may begin with a digit ("Exo 2").
  return /(^| )\d/.test(name) ? `'${name}'` : name;
}

/**
 * A text colour that can be read on its ground: older themes have white on light blue, which nobody reads in the sun.
 */
export function legibleColour(theme: PlayerTheme, { text, on }: { text: NewThemeColour; on: NewThemeColour }): string {
  const [own, ground] = [themeColour(theme, text), themeColour(theme, on)];
  return contrast(own, ground) < 2.5 ? readableOn(ground) : own;
}

/** The colour of running text on the page: many themes choose `text` for cards, where it can't be read on the page. */
export function pageText(theme: PlayerTheme): string {
  const text = themeColour(theme, 'text');
  return contrast(text, themeColour(theme, 'background')) < 2 ? themeColour(theme, 'subtitleText') : text;
}
