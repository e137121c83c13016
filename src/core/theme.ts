/** A theme as customers store it: colour classes for the older player interface, `newTheme` for the newer. */
export interface ThemeFields extends Partial<Record<OldThemeColour, string>> {
  name: string;
  /** The interface for which the theme is made; missing: "old". */
  uiVersion?: 'old' | 'new';
  topBarStyle?: '1' | '2';
  menuStyle?: '1' | '2';
  newTheme?: NewTheme;
  isPublic?: boolean;
  /** The owner. */
  user?: string;
  createdAt: number;
  lastUpdated: number;
}

/** The colours of the older interface. Each holds a colour class such as "grey lighten-5" or "white". */
export type OldThemeColour =
  | 'background'
  | 'text'
  | 'headerPrimary'
  | 'buttonPrimary'
  | 'buttonSecondary'
  | 'buttonTertiary'
  | 'textButtonPrimary'
  | 'textButtonSecondary'
  | 'textButtonTertiary'
  | 'validationError'
  | 'textValidationError'
  | 'topBar'
  | 'textTopBar'
  | 'subBar'
  | 'textSubBar'
  | 'menuBackground'
  | 'textMenu'
  | 'menuHover'
  | 'itemBackground'
  | 'textItem'
  | 'labelBackground'
  | 'textLabel'
  | 'alert'
  | 'alertSuccess'
  | 'alertWarning'
  | 'alertError'
  | 'textAlert'
  | 'textAlertLink'
  | 'chatMessageReceived'
  | 'textChatMessageReceived'
  | 'textTimestampReceived'
  | 'chatMessageSent'
  | 'textChatMessageSent'
  | 'textTimestampSent'
  | 'chatInput'
  | 'textChatInput'
  | 'propertiesBackground'
  | 'textProperties'
  | 'positionTrackingBackground'
  | 'textPositionTracking'
  | 'textPositionTrackingActive'
  | 'headerSecondary'
  | 'buttonPrimaryHover'
  | 'buttonSecondaryHover'
  | 'buttonTertiaryHover'
  | 'textMenuToggles'
  | 'menuIcons'
  | 'menuBadge';

/** The look of the newer interface. Colours are CSS texts; a theme made of the older fields lacks a few. */
export interface NewTheme extends Partial<Record<NewThemeColour, string>> {
  /** A key of the map styles. */
  mapStyle?: string;
  mapOrientation?: 'north' | 'compass';
  headerFont?: string;
  textFont?: string;
}

export type NewThemeColour =
  | 'background'
  | 'backgroundSecond'
  | 'headingText'
  | 'subtitleText'
  | 'text'
  | 'primaryButton'
  | 'primaryButtonLabel'
  | 'secondaryButton'
  | 'secondaryButtonLabel'
  | 'tertiaryButton'
  | 'tertiaryButtonLabel'
  | 'linkButton'
  | 'linkButtonText'
  | 'mapButton'
  | 'mapButtonLabel'
  | 'positionTrackingButton'
  | 'positionTrackingButtonLabel'
  | 'positionTrackingButtonLabelActive'
  | 'logoBox'
  | 'gpxTrack'
  | 'compassBackground'
  | 'compassButton'
  | 'compassArrow'
  | 'compassText'
  | 'propertyBoxBackground'
  | 'propertyBoxValueBackground'
  | 'propertyBoxLabel'
  | 'assignmentBoxBackground'
  | 'assignmentBoxHeader'
  | 'assignmentBoxText'
  | 'inputFieldBackground'
  | 'inputFieldText'
  | 'slider'
  | 'sliderText'
  | 'sliderActive'
  | 'sliderActiveText'
  | 'chatReceived'
  | 'chatReceivedText'
  | 'chatSent'
  | 'chatSentText'
  | 'chatInputField'
  | 'chatInputFieldText'
  | 'chatTimestamp'
  | 'soundPlayerBackground'
  | 'soundPlayerProgress'
  | 'soundPlayerText'
  | 'soundPlayerButton'
  | 'alert'
  | 'alertSuccess'
  | 'alertWarning'
  | 'alertError'
  | 'alertText'
  | 'alertSuccessText'
  | 'alertWarningText'
  | 'alertErrorText'
  | 'alertLinkText'
  | 'alertLinkSuccessText'
  | 'alertLinkWarningText'
  | 'alertLinkErrorText'
  | 'validationError'
  | 'validationErrorText'
  | 'locationLoader'
  | 'locationLoaderText';
