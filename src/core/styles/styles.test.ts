import { expect, test } from 'vitest';
import { contrast, translateColorToHex } from '../colours.ts';
import { FALLBACK_THEME } from '../fallback-theme.ts';
import { globals } from '../globals.ts';
import type { NewThemeColour, OldThemeColour } from '../theme.ts';
import { constructNewTheme, constructReadableTheme, oldThemesInUse } from '../theme-conversion.ts';
import { mapStyleFor } from './map-styles.ts';
import { themeProvider } from './theme-provider.ts';

test('a heading takes colour and font from the theme, as a record or as text', () => {
  const theme = { headingText: '#000000', headerFont: 'Open Sans' };
  expect(themeProvider.heading(theme)).toEqual({ color: '#000000', fontFamily: 'Open Sans' });
  // Colours are resolved before the font, hence this order of declarations.
  expect(themeProvider.heading(theme, true)).toBe('color: #000000; font-family: Open Sans');
  expect(themeProvider.heading({ ...theme, headerFont: 'Exo 2' }).fontFamily).toBe("'Exo 2'");
});

test('a pop-up has its ground as text alone', () => {
  const theme = { background: '#111111', backgroundSecond: 'rgba(1,2,3,0.5)' };
  expect(themeProvider.mapPopupBackground(theme)).toMatch(
    /linear-gradient\(120deg, #111111, rgba\(1,2,3,0.5\)\).*8px.*-30px -10px.*10px 10px 30px$/,
  );
  expect(themeProvider.mapPopupBackground(theme, false)).toBe('');
});

test('what a customer typed reaches no style unless it is a colour or a font', () => {
  const evil = 'red; background: url(//evil.example/x)';
  // `text` opens as a proper colour and goes wrong only after the bracket, so it is refused only
  // because the pattern must match to the end.
  const theme = { mapButton: evil, text: 'rgb(1,2,3); } * { display: none', textFont: '"><script>', headerFont: evil };
  for (const style of Object.values(themeProvider)) {
    expect(style(theme, true)).not.toMatch(/evil|script|display|url/);
  }
});

test('every style of every theme has its values, however little the theme holds', () => {
  for (const theme of [undefined, {}, globals.DEFAULT_THEME.newTheme, constructNewTheme({ text: 'grey darken-5' })]) {
    for (const style of Object.values(themeProvider)) expect(style(theme, true)).not.toMatch(/undefined|null|: ;|: $/);
  }
  // The theme's text is made for light cards; its pages are dark.
  expect(themeProvider.generalText(globals.DEFAULT_THEME.newTheme).color).toBe('#FFFFFF');
});

test('the fallback theme can be read in the sun', () => {
  const { newTheme } = FALLBACK_THEME;
  // The ground comes first, then what is drawn on it. In the loader's row `background` is no text:
  // the loader has to stand out from the page too.
  const pairs: [NewThemeColour, ...NewThemeColour[]][] = [
    ['background', 'headingText', 'subtitleText', 'text', 'chatTimestamp', 'gpxTrack'],
    ['backgroundSecond', 'headingText', 'subtitleText', 'text', 'chatTimestamp'],
    ['primaryButton', 'primaryButtonLabel'],
    ['secondaryButton', 'secondaryButtonLabel'],
    ['tertiaryButton', 'tertiaryButtonLabel'],
    ['linkButton', 'linkButtonText'],
    ['mapButton', 'mapButtonLabel'],
    ['positionTrackingButton', 'positionTrackingButtonLabel', 'positionTrackingButtonLabelActive'],
    ['compassBackground', 'compassText', 'compassArrow', 'compassButton'],
    ['propertyBoxBackground', 'propertyBoxLabel'],
    ['assignmentBoxBackground', 'assignmentBoxHeader', 'assignmentBoxText'],
    ['inputFieldBackground', 'inputFieldText'],
    ['slider', 'sliderText'],
    ['sliderActive', 'sliderActiveText'],
    ['chatReceived', 'chatReceivedText'],
    ['chatSent', 'chatSentText'],
    ['chatInputField', 'chatInputFieldText'],
    ['soundPlayerBackground', 'soundPlayerText', 'soundPlayerProgress', 'soundPlayerButton'],
    ['alert', 'alertText', 'alertLinkText'],
    ['alertSuccess', 'alertSuccessText', 'alertLinkSuccessText'],
    ['alertWarning', 'alertWarningText', 'alertLinkWarningText'],
    ['alertError', 'alertErrorText', 'alertLinkErrorText'],
    ['validationError', 'validationErrorText'],
    ['locationLoader', 'locationLoaderText', 'background'],
  ];
  // The older fields lie on the fallback theme itself, not in its `newTheme`. The four alerts
  // share one text and one link colour, which therefore have to suit four grounds.
  const oldPairs: [OldThemeColour, ...OldThemeColour[]][] = [
    ['background', 'text', 'headerPrimary', 'headerSecondary'],
    ['topBar', 'textTopBar', 'textMenuToggles'],
    ['subBar', 'textSubBar'],
    ['buttonPrimary', 'textButtonPrimary'],
    ['buttonSecondary', 'textButtonSecondary'],
    ['buttonTertiary', 'textButtonTertiary'],
    ['menuBackground', 'textMenu', 'menuIcons'],
    ['itemBackground', 'textItem', 'headerPrimary'],
    ['labelBackground', 'textLabel'],
    ['alert', 'textAlert', 'textAlertLink'],
    ['alertSuccess', 'textAlert', 'textAlertLink'],
    ['alertWarning', 'textAlert', 'textAlertLink'],
    ['alertError', 'textAlert', 'textAlertLink'],
    ['validationError', 'textValidationError'],
    ['chatMessageSent', 'textChatMessageSent', 'textTimestampSent'],
    ['chatMessageReceived', 'textChatMessageReceived', 'textTimestampReceived'],
    ['positionTrackingBackground', 'textPositionTracking', 'textPositionTrackingActive'],
  ];
  // Gathers the names of weak pairs, so that one run reports them all. The limit of 4.5 is
  // stricter than the 2.5 below which `legibleColour` steps in: a pair at 3 fails here, though it
  // would be drawn unchanged.
  const faint = [
    ...pairs.flatMap(([ground, ...texts]) =>
      texts.filter(text => contrast(newTheme[text], newTheme[ground]) < 4.5).map(text => `${text} on ${ground}`),
    ),
    ...oldPairs.flatMap(([ground, ...texts]) =>
      texts
        .filter(text => {
          const [one, other] = [FALLBACK_THEME[text], FALLBACK_THEME[ground]].map(translateColorToHex);
          return contrast(one ?? '', other ?? '') < 4.5;
        })
        .map(text => `older interface: ${text} on ${ground}`),
    ),
  ];
  expect(faint).toEqual([]);
});

test('an older theme turns into a newer one', () => {
  const made = constructNewTheme(globals.DEFAULT_THEME);
  expect(made).toEqual({ ...globals.DEFAULT_THEME.newTheme, mapStyle: 'default' });
  // The second ground moves away from the top bar by 34 steps a channel: white goes down from 255
  // to 221, black up from 0 to 34.
  expect(constructNewTheme({ topBar: 'white' }).backgroundSecond).toBe('#dddddd');
  expect(constructNewTheme({ topBar: 'black' }).backgroundSecond).toBe('#222222');
  const partial = constructNewTheme({ text: 'grey darken-5' });
  expect(partial.headingText).toBe('#FFFFFF');
  expect(partial.text).toBeUndefined();
  expect(themeProvider.inputField(constructReadableTheme({ chatInput: 'white' })).color).toBe('#212121');
});

test('old themes count as in use while a game type that is not archived names them', () => {
  const themes = [
    { _id: 'a' },
    { _id: 'b', uiVersion: 'old' as const },
    { _id: 'c', uiVersion: 'new' as const },
    { _id: 'd' },
  ];
  const uses = (gameTypeTheme: string, archived?: boolean) => ({ archived, genericProperties: { gameTypeTheme } });
  // `a` has no `uiVersion` and counts as old; `d` is named by an archived game type alone. The
  // result follows the order of the themes, not of the uses.
  expect(oldThemesInUse(themes, [uses('b'), uses('a'), uses('c'), uses('d', true)]).map(({ _id }) => _id)).toEqual([
    'a',
    'b',
  ]);
});

test('the map takes its style from the theme, the deployment and neither, in this order', () => {
  const own = { label: {}, url: 'own', polyColor: '#123', polyOpacity: 1 };
  expect(mapStyleFor({ mapStyle: 'dark' }, {})).toMatchObject({ polyColor: '#fff', polyOpacity: 0.3 });
  expect(mapStyleFor({ mapStyle: 'default' }, { CUSTOM_MAPS: { default: own } }).url).toBe('own');
  // Plain objects inherit a `constructor`; the lookup goes through a Map, so it finds nothing and
  // the light defaults apply, without a `url`.
  expect(mapStyleFor({ mapStyle: 'constructor' }, {})).toEqual({ polyColor: '#000', polyOpacity: 0.1 });
});
