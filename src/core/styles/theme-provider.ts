import type { NewThemeColour } from '../theme.ts';
import { legibleColour, type PlayerTheme, pageText, themeColour, themeFont } from './theme-values.ts';

/** The style of one element: style properties in lower camel case. */
export type Style = Partial<
  Record<'color' | 'backgroundColor' | 'backgroundImage' | 'borderColor' | 'borderTopColor' | 'fontFamily', string>
>;

/** A text colour of the theme, unless it can't be read on the ground. */
type Legible = { text: NewThemeColour; on: NewThemeColour };
type Colour = NewThemeColour | 'pageText' | { on: NewThemeColour } | Legible;
interface Look extends Partial<Record<Exclude<keyof Style, 'fontFamily' | 'backgroundImage'>, Colour>> {
  fontFamily?: 'headerFont' | 'textFont';
  /** A gradient from one colour to the other. */
  backgroundImage?: readonly [NewThemeColour, NewThemeColour];
}

/**
 * Serves anything with a ground, a label and the text font, not only buttons. `as const` keeps the
 * field names as literal types; widened to `string` they would no longer fit `Look`.
 */
const button = (ground: NewThemeColour, label: Colour) =>
  ({ backgroundColor: ground, color: label, fontFamily: 'textFont' }) as const;
/** The look of texts that have to be read, and not only found. */
const message = (ground: NewThemeColour, text: NewThemeColour) => button(ground, { text, on: ground });
const heading = (color: Colour) => ({ color, fontFamily: 'headerFont' }) as const;

/** The colours and fonts of each kind of element. Sizes and shapes belong to the screens. */
const looks = {
  background: {
    ...button('background', 'pageText'),
    backgroundImage: ['background', 'backgroundSecond'],
  },
  backgroundPrimary: { backgroundColor: 'background' },
  backgroundSecondary: { backgroundColor: 'backgroundSecond' },
  heading: heading('headingText'),
  subtitle: { color: 'subtitleText', fontFamily: 'textFont' },
  generalText: { color: 'pageText', fontFamily: 'textFont' },

  primaryButton: button('primaryButton', 'primaryButtonLabel'),
  secondaryButton: button('secondaryButton', 'secondaryButtonLabel'),
  tertiaryButton: button('tertiaryButton', 'tertiaryButtonLabel'),
  linkButton: button('linkButton', 'linkButtonText'),
  backButton: { color: 'headingText' },
  backButtonEmphasize: { backgroundColor: 'primaryButton', color: 'primaryButtonLabel' },
  icon: { color: 'headingText' },
  inputField: { ...button('inputFieldBackground', 'inputFieldText'), borderColor: 'inputFieldText' },
  errorMessage: button('validationError', 'validationErrorText'),

  assignmentItem: button('assignmentBoxBackground', 'assignmentBoxText'),
  assignmentHeader: heading('assignmentBoxHeader'),
  assignmentDetailButton: { backgroundColor: 'primaryButton', color: 'primaryButtonLabel' },
  assignmentDetailLabel: message('secondaryButton', 'secondaryButtonLabel'),
  teamItem: button('assignmentBoxBackground', 'assignmentBoxText'),
  teamSelect: { backgroundColor: 'primaryButton', color: 'primaryButtonLabel' },
  propertyValue: button('propertyBoxValueBackground', 'propertyBoxLabel'),
  propertyIcon: button('propertyBoxBackground', 'propertyBoxLabel'),

  mapButton: button('mapButton', 'mapButtonLabel'),
  mapPopupButton: button('primaryButton', 'primaryButtonLabel'),
  positionButton: { backgroundColor: 'positionTrackingButton', color: 'positionTrackingButtonLabel' },
  positionButtonActive: { backgroundColor: 'positionTrackingButton', color: 'positionTrackingButtonLabelActive' },
  compassButton: { backgroundColor: 'compassButton', color: { on: 'compassButton' } },
  compassButtonActive: { backgroundColor: 'compassArrow', color: { on: 'compassArrow' } },
  compassButtonLabel: { color: { on: 'compassButton' } },
  compassButtonLabelActive: { color: { on: 'compassArrow' } },
  compassBox: button('compassBackground', 'compassText'),
  compassHeading: heading('compassText'),
  compassArrow: { color: 'compassArrow' },
  testDraggingButton: button('secondaryButton', 'secondaryButtonLabel'),
  placeEventButton: button('primaryButton', 'primaryButtonLabel'),
  logoBox: { backgroundColor: 'logoBox' },

  spinner: button('locationLoader', 'locationLoaderText'),
  // Only one side of the ring has the colour, so that it is seen to turn.
  spinnerRing: { borderTopColor: 'locationLoaderText' },
  spinnerCaption: { color: 'locationLoaderText', fontFamily: 'textFont' },

  inboxSlider: button('slider', 'sliderText'),
  inboxSliderLeftActive: message('sliderActive', 'sliderActiveText'),
  inboxSliderRightActive: message('sliderActive', 'sliderActiveText'),
  chatComposer: { ...button('chatInputField', 'chatInputFieldText'), borderColor: 'chatInputFieldText' },
  chatSent: message('chatSent', 'chatSentText'),
  chatReceived: message('chatReceived', 'chatReceivedText'),
  chatTimestamp: { color: 'chatTimestamp', fontFamily: 'textFont' },

  alert: message('alert', 'alertText'),
  alertSuccess: message('alertSuccess', 'alertSuccessText'),
  alertWarning: message('alertWarning', 'alertWarningText'),
  alertError: message('alertError', 'alertErrorText'),
  alertLink: { color: { text: 'alertLinkText', on: 'alert' } },
  alertSuccessLink: { color: { text: 'alertLinkSuccessText', on: 'alertSuccess' } },
  alertWarningLink: { color: { text: 'alertLinkWarningText', on: 'alertWarning' } },
  alertErrorLink: { color: { text: 'alertLinkErrorText', on: 'alertError' } },
  // The header has the colour of its notice, which differs by kind.
  alertHeader: { fontFamily: 'headerFont' },
  alertText: { fontFamily: 'textFont' },
} satisfies Record<string, Look>;

/**
 * A theme without `backgroundSecond` gets its `background` at both ends: `{ background: '#111111'
 * }` gives an even `#111111`.
 */
const gradient = (theme: PlayerTheme, from: NewThemeColour, to: NewThemeColour) =>
  `linear-gradient(120deg, ${themeColour(theme, from)}, ${themeColour(theme, to)})`;

function styleOf(look: Look, theme: PlayerTheme): Style {
  // Font and gradient are resolved in their own ways below, so the loop must see colour properties
  // alone.
  const { fontFamily, backgroundImage, ...colours } = look;
  const style: Style = {};
  for (const [property, colour] of Object.entries(colours) as [keyof typeof colours, Colour][]) {
    if (colour === 'pageText') style[property] = pageText(theme);
    else if (typeof colour === 'object' && 'text' in colour) style[property] = legibleColour(theme, colour);
    else style[property] = themeColour(theme, colour);
  }
  if (backgroundImage) style.backgroundImage = gradient(theme, ...backgroundImage);
  if (fontFamily) style.fontFamily = themeFont(theme, fontFamily);
  return style;
}

/**
 * Writes `backgroundColor` as `background-color` and puts no semicolon after the last declaration,
 * so a caller that appends more has to add one. Values go in unescaped, and a font such as `'Exo
 * 2'` brings single quotes along: an HTML attribute around this text needs double quotes.
 */
const inlineText = (style: Style) =>
  Object.entries(style)
    .map(([property, value]) => `${property.replace(/[A-Z]/g, letter => `-${letter.toLowerCase()}`)}: ${value}`)
    .join('; ');

/** Gives an element's style in a theme, or the same as a text of declarations for HTML. */
export interface StyleFunction {
  /**
   * The two signatures tie the return type to a literal flag; a variable of type `boolean` fits
   * neither.
   */
  (theme: PlayerTheme, asInlineStyle?: false): Style;
  (theme: PlayerTheme, asInlineStyle: true): string;
}

/**
 * Keeps the look in a closure and resolves it anew for each theme it is given.
 */
function styleFunction(look: Look): StyleFunction {
  function style(theme: PlayerTheme, asInlineStyle?: false): Style;
  function style(theme: PlayerTheme, asInlineStyle: true): string;
  function style(theme: PlayerTheme, asInlineStyle = false) {
    return asInlineStyle ? inlineText(styleOf(look, theme)) : styleOf(look, theme);
  }
  return style;
}

/** The box of a map pop-up exists as text alone: it covers the map's own frame. */
const popupBackground =
  (padding: string) =>
  (theme: PlayerTheme, asInlineStyle = true): string =>
    asInlineStyle
      ? `background: ${gradient(theme, 'background', 'backgroundSecond')}; border-radius: 8px; margin: -30px -10px; padding: ${padding}`
      : '';

/**
 * `Object.fromEntries` forgets which keys it was given; the cast brings the table's names back, so
 * that a misspelt style name fails at compile time.
 */
const fromTable = Object.fromEntries(
  Object.entries(looks).map(([name, look]) => [name, styleFunction(look)]),
) as Record<keyof typeof looks, StyleFunction>;

/** The styles of the player interface by name, each a function of the theme. */
export const themeProvider = {
  ...fromTable,
  mapPopupBackground: popupBackground('10px 10px 30px'),
  otherTeamPopupBackground: popupBackground('10px'),
};
