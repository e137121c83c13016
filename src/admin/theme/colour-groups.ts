/*
 * Sorts the colours of the newer interface into titled groups and ties each group to one page of
 * the preview. It is plain data without logic: the order of the groups and of the names within
 * them is the order of the arrays. Several groups share a page, as the pages and buttons do with
 * "general".
 */
import type { TextKey } from '#core/i18n/keys.ts';
import type { NewThemeColour } from '#core/theme.ts';
import type { ExamplePage } from '#ui/theme-preview.ts';

/**
 * One page serves the whole group, so a colour that shows on another page belongs in a group of
 * its own or in one with that page. The old colours differ in this: there each colour has its own
 * effect.
 */
interface ColourGroup {
  title: TextKey;
  /** The page of the preview on which these colours show. */
  page: ExamplePage;
  /**
   * The type does not demand that the groups together hold every colour, nor that a colour stands
   * in one group alone. A colour added to the theme has to be entered here by hand.
   */
  colours: readonly NewThemeColour[];
}

/** The colours of the newer interface as they are chosen, by what players see. */
export const colourGroups: readonly ColourGroup[] = [
  {
    title: 'admin_theme_group_pages',
    page: 'general',
    colours: ['background', 'backgroundSecond', 'headingText', 'subtitleText', 'text'],
  },
  {
    title: 'admin_theme_group_buttons',
    page: 'general',
    colours: [
      'primaryButton',
      'primaryButtonLabel',
      'secondaryButton',
      'secondaryButtonLabel',
      'tertiaryButton',
      'tertiaryButtonLabel',
      'linkButton',
      'linkButtonText',
    ],
  },
  {
    title: 'admin_theme_group_map',
    page: 'main',
    colours: [
      'mapButton',
      'mapButtonLabel',
      'positionTrackingButton',
      'positionTrackingButtonLabel',
      'positionTrackingButtonLabelActive',
      'logoBox',
      'gpxTrack',
      'locationLoader',
      'locationLoaderText',
    ],
  },
  {
    title: 'admin_theme_group_compass',
    page: 'compass',
    colours: ['compassBackground', 'compassText', 'compassButton', 'compassArrow'],
  },
  {
    title: 'admin_theme_group_scores',
    page: 'main',
    colours: ['propertyBoxBackground', 'propertyBoxValueBackground', 'propertyBoxLabel'],
  },
  {
    title: 'admin_theme_group_assignments',
    page: 'items',
    colours: [
      'assignmentBoxBackground',
      'assignmentBoxHeader',
      'assignmentBoxText',
      'inputFieldBackground',
      'inputFieldText',
      'validationError',
      'validationErrorText',
    ],
  },
  {
    title: 'admin_theme_group_chat',
    page: 'chat',
    colours: [
      'slider',
      'sliderText',
      'sliderActive',
      'sliderActiveText',
      'chatReceived',
      'chatReceivedText',
      'chatSent',
      'chatSentText',
      'chatTimestamp',
      'chatInputField',
      'chatInputFieldText',
    ],
  },
  {
    title: 'admin_theme_group_sound',
    page: 'chat',
    colours: ['soundPlayerBackground', 'soundPlayerButton', 'soundPlayerProgress', 'soundPlayerText'],
  },
  {
    title: 'admin_theme_group_alerts',
    page: 'main',
    colours: [
      'alert',
      'alertText',
      'alertLinkText',
      'alertSuccess',
      'alertSuccessText',
      'alertLinkSuccessText',
      'alertWarning',
      'alertWarningText',
      'alertLinkWarningText',
      'alertError',
      'alertErrorText',
      'alertLinkErrorText',
    ],
  },
];
