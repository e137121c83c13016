import { colorLuminance, translateColorToHex } from './colours.ts';
import type { NewTheme, NewThemeColour, OldThemeColour, ThemeFields } from './theme.ts';

/** The older field from which each colour of the newer interface comes, in the order of the record. */
const sources: [NewThemeColour, OldThemeColour][] = [
  ['background', 'topBar'],
  ['backgroundSecond', 'topBar'],
  ['headingText', 'textTopBar'],
  ['subtitleText', 'textTopBar'],
  ['text', 'text'],
  ['primaryButton', 'buttonPrimary'],
  ['primaryButtonLabel', 'textButtonPrimary'],
  ['secondaryButton', 'buttonSecondary'],
  ['secondaryButtonLabel', 'textButtonSecondary'],
  ['tertiaryButton', 'buttonTertiary'],
  ['tertiaryButtonLabel', 'textButtonTertiary'],
  ['linkButton', 'buttonTertiary'],
  ['linkButtonText', 'textButtonTertiary'],
  ['mapButton', 'buttonPrimary'],
  ['mapButtonLabel', 'textButtonPrimary'],
  ['positionTrackingButton', 'positionTrackingBackground'],
  ['positionTrackingButtonLabel', 'textPositionTracking'],
  ['positionTrackingButtonLabelActive', 'textPositionTrackingActive'],
  ['logoBox', 'buttonPrimary'],
  ['propertyBoxBackground', 'propertiesBackground'],
  ['propertyBoxValueBackground', 'propertiesBackground'],
  ['propertyBoxLabel', 'textProperties'],
  ['assignmentBoxBackground', 'itemBackground'],
  ['assignmentBoxHeader', 'text'],
  ['assignmentBoxText', 'text'],
  ['soundPlayerBackground', 'textTopBar'],
  ['soundPlayerText', 'topBar'],
  ['soundPlayerProgress', 'buttonPrimary'],
  ['soundPlayerButton', 'buttonPrimary'],
  ['inputFieldBackground', 'chatInput'],
  ['inputFieldText', 'textChatInput'],
  ['slider', 'topBar'],
  ['sliderText', 'textTopBar'],
  ['sliderActive', 'textTopBar'],
  ['sliderActiveText', 'topBar'],
  ['chatReceived', 'chatMessageReceived'],
  ['chatReceivedText', 'textChatMessageReceived'],
  ['chatSent', 'chatMessageSent'],
  ['chatSentText', 'textChatMessageSent'],
  ['chatInputField', 'chatInput'],
  ['chatInputFieldText', 'textChatInput'],
  ['chatTimestamp', 'textTimestampSent'],
  ['alert', 'alert'],
  ['alertSuccess', 'alertSuccess'],
  ['alertWarning', 'alertWarning'],
  ['alertError', 'alertError'],
  ['alertText', 'textAlert'],
  ['alertSuccessText', 'textAlert'],
  ['alertWarningText', 'textAlert'],
  ['alertErrorText', 'textAlert'],
  ['alertLinkText', 'textAlertLink'],
  ['alertLinkSuccessText', 'textAlertLink'],
  ['alertLinkWarningText', 'textAlertLink'],
  ['alertLinkErrorText', 'textAlertLink'],
  ['validationError', 'validationError'],
  ['validationErrorText', 'textValidationError'],
  ['locationLoader', 'background'],
  ['locationLoaderText', 'text'],
];

type OlderColours = Partial<Record<OldThemeColour, string>>;

/** The look that an older theme gets in the newer interface. A shade that the palette lacks leaves its fields out. */
export const constructNewTheme = (theme: OlderColours): NewTheme => convert(theme, sources);

/** The same look for people to read: white for each colour that the theme lacks would hide texts on white. */
export const constructReadableTheme = (theme: OlderColours): NewTheme =>
  convert(
    theme,
    sources.filter(([, source]) => theme[source]),
  );

function convert(theme: OlderColours, fields: typeof sources): NewTheme {
  const made: NewTheme = { mapStyle: 'default', headerFont: 'Open Sans', textFont: 'Open Sans' };
  for (const [field, source] of fields) {
    const hex = translateColorToHex(theme[source]);
    if (hex) made[field] = field === 'backgroundSecond' ? colorLuminance(hex, 0.4) : hex;
  }
  return made;
}

interface UsesTheme {
  archived?: boolean;
  genericProperties?: { gameTypeTheme?: string };
}

/** The themes of the older interface that a game type still uses. */
export function oldThemesInUse<T extends Pick<ThemeFields, 'uiVersion'> & { _id: string }>(
  themes: readonly T[],
  gameTypes: readonly UsesTheme[],
): T[] {
  const used = new Set(gameTypes.filter(type => !type.archived).map(type => type.genericProperties?.gameTypeTheme));
  return themes.filter(theme => theme.uiVersion !== 'new' && used.has(theme._id));
}
