import type { Draft } from '#admin/ui/drafts.ts';
import type { NewTheme, ThemeFields } from '#core/theme.ts';
import { constructReadableTheme } from '#core/theme-conversion.ts';

/** The colours of the older interface in a new theme. */
const oldColours = {
  background: 'grey lighten-5',
  text: 'grey darken-4',
  headerPrimary: 'blue lighten-2',
  buttonPrimary: 'red lighten-2',
  buttonSecondary: 'blue lighten-2',
  buttonTertiary: 'grey lighten-4',
  textButtonPrimary: 'white',
  textButtonSecondary: 'white',
  textButtonTertiary: 'black',
  validationError: 'red lighten-4',
  textValidationError: 'black',
  topBar: 'grey lighten-1',
  textTopBar: 'black',
  subBar: 'white',
  textSubBar: 'blue lighten-2',
  menuBackground: 'grey darken-3',
  textMenu: 'grey lighten-4',
  menuHover: 'grey darken-4',
  itemBackground: 'grey lighten-3',
  textItem: 'grey darken-5',
  labelBackground: 'blue lighten-2',
  textLabel: 'white',
  alert: 'blue lighten-2',
  alertSuccess: 'green lighten-2',
  alertWarning: 'orange lighten-2',
  alertError: 'red lighten-2',
  textAlert: 'white',
  textAlertLink: 'yellow',
  chatMessageReceived: 'blue lighten-5',
  textChatMessageReceived: 'grey darken-4',
  textTimestampReceived: 'grey darken-4',
  chatMessageSent: 'white',
  textChatMessageSent: 'grey darken-4',
  textTimestampSent: 'grey darken-4',
  chatInput: 'white',
  textChatInput: 'grey darken-4',
  propertiesBackground: 'white',
  textProperties: 'black',
  positionTrackingBackground: 'white',
  textPositionTracking: 'grey lighten-2',
  textPositionTrackingActive: 'blue lighten-2',
};

/** A colour of the older interface that can be chosen here. */
export type OldColour = keyof typeof oldColours;

const newLook: Required<Omit<NewTheme, 'mapOrientation'>> = {
  mapStyle: 'default',
  headerFont: 'Open Sans',
  textFont: 'Open Sans',
  background: '#f9a825',
  backgroundSecond: '#ffeb34',
  headingText: '#000000',
  subtitleText: '#000000',
  text: '#212121',
  primaryButton: '#1565C0',
  primaryButtonLabel: '#FFFFFF',
  secondaryButton: '#2E7D32',
  secondaryButtonLabel: '#FFFFFF',
  tertiaryButton: '#bdbdbd',
  tertiaryButtonLabel: '#FFFFFF',
  linkButton: '#bdbdbd',
  linkButtonText: '#FFFFFF',
  mapButton: '#1565C0',
  mapButtonLabel: '#FFFFFF',
  positionTrackingButton: '#FFFFFF',
  positionTrackingButtonLabel: '#e0e0e0',
  positionTrackingButtonLabelActive: '#64B5F6',
  logoBox: '#1565C0',
  gpxTrack: '#1565C0',
  compassBackground: 'rgba(249,168,37,0.3)',
  compassButton: '#1565C0',
  compassArrow: '#1565C0',
  compassText: '#212121',
  propertyBoxBackground: '#f5f5f5',
  propertyBoxValueBackground: '#f5f5f5',
  propertyBoxLabel: '#212121',
  assignmentBoxBackground: '#eeeeee',
  assignmentBoxHeader: '#212121',
  assignmentBoxText: '#212121',
  inputFieldBackground: '#FFFFFF',
  inputFieldText: '#212121',
  slider: '#f9a825',
  sliderText: '#000000',
  sliderActive: '#000000',
  sliderActiveText: '#f9a825',
  chatReceived: '#FFFFFF',
  chatReceivedText: '#212121',
  chatSent: '#d1c4e9',
  chatSentText: '#424242',
  chatInputField: '#FFFFFF',
  chatInputFieldText: '#212121',
  chatTimestamp: '#FFFFFF',
  soundPlayerBackground: '#f9a825',
  soundPlayerProgress: '#1565C0',
  soundPlayerText: '#000000',
  soundPlayerButton: '#1565C0',
  alert: '#1565C0',
  alertSuccess: '#2E7D32',
  alertWarning: '#f9a825',
  alertError: '#C62828',
  alertText: '#FFFFFF',
  alertSuccessText: '#FFFFFF',
  alertWarningText: '#FFFFFF',
  alertErrorText: '#FFFFFF',
  alertLinkText: '#ffeb3b',
  alertLinkSuccessText: '#ffeb3b',
  alertLinkWarningText: '#ffeb3b',
  alertLinkErrorText: '#ffeb3b',
  validationError: '#C62828',
  validationErrorText: '#FFEBEE',
  locationLoader: '#f5f5f5',
  locationLoaderText: '#212121',
};

/** The values in the form of a theme, in the order in which they are stored. */
export interface ThemeValues extends Record<OldColour, string> {
  name: string;
  uiVersion: 'old' | 'new';
  topBarStyle: '1' | '2';
  menuStyle: '1' | '2';
  newTheme: NewTheme | undefined;
}

const newTheme = (): ThemeValues => ({
  name: '',
  uiVersion: 'new',
  topBarStyle: '1',
  menuStyle: '1',
  ...oldColours,
  newTheme: newLook,
});

/** The form's values for a stored theme, or for a new one. */
export function valuesOf(theme: Partial<ThemeFields> | undefined): ThemeValues {
  if (!theme) return newTheme();
  const colours = Object.keys(oldColours).map(field => [field, theme[field as OldColour] ?? '']);
  return {
    name: theme.name ?? '',
    uiVersion: theme.uiVersion ?? 'old',
    topBarStyle: theme.topBarStyle ?? '1',
    menuStyle: theme.menuStyle ?? '1',
    ...(Object.fromEntries(colours) as Record<OldColour, string>),
    newTheme: theme.newTheme,
  };
}

/** The look in the newer interface; one that was never made comes from the older colours. */
export const newLookOf = (values: ThemeValues): NewTheme => values.newTheme ?? constructReadableTheme(values);

/**
 * Whether a draft lacks the newer look that its theme had. Nobody can empty that in the form: an older page kept this
 * draft of a theme that was saved, and it would bring the colours of that time back.
 */
export const hasLostItsLook = ({ typed, before }: Draft<ThemeValues>): boolean =>
  typed.uiVersion === 'new' && !typed.newTheme && !!before.newTheme;

/** The theme to be stored from the form. */
export function themeFromTemplate(values: ThemeValues): Partial<ThemeFields> {
  const { newTheme, ...older } = values;
  if (values.uiVersion === 'new') return { ...older, newTheme: newLookOf(values) };
  return newTheme ? { ...older, newTheme } : older;
}
