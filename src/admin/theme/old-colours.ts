/*
 * Describes the colours of the older interface and works out what the preview must show once one
 * of them is picked. The groups are the single source: their rows are flattened into one lookup by
 * colour, which previewAfter and noticesFor both read. previewAfter answers with the page, menu
 * and tracking state, and noticesFor with the notices to show. Neither changes what it is given.
 */
import type { TextKey } from '#core/i18n/keys.ts';
import type { ExamplePage } from '#ui/theme-preview.ts';
import type { OldColour } from './theme-values.ts';

/** The notices that a theme colours each in its own way. */
export type NoticeColour = 'alert' | 'alertSuccess' | 'alertWarning' | 'alertError';

/** What the preview opens when a colour is picked, so that it is seen. */
type Effect =
  | ExamplePage
  /** Two pages have main buttons. */
  | 'main button'
  | 'side menu'
  | 'bar on every page'
  | 'position found'
  | 'position sought'
  | { notices: readonly NoticeColour[] };

/**
 * The effect belongs to the single colour, so colours of one group can lead to different pages, as
 * headerPrimary goes to "items" while its neighbours go to "general".
 */
export interface OldColourRow {
  title: TextKey;
  effect: Effect;
}

const row = (title: TextKey, effect: Effect): OldColourRow => ({ title, effect });
/**
 * Shared by the text and the link colour of notices, which show on all four kinds; the link row
 * replaces just the title. noticesFor hands this order on as it stands, errors first.
 */
const allNotices = row('admin_theme_old_textAlert', {
  notices: ['alertError', 'alertWarning', 'alertSuccess', 'alert'],
});

/** The colours of the older interface by what players see, and where each shows. */
export const oldColourGroups: readonly { title: TextKey; colours: Partial<Record<OldColour, OldColourRow>> }[] = [
  {
    title: 'admin_theme_group_pages',
    colours: {
      background: row('admin_theme_old_background', 'general'),
      text: row('admin_theme_color_text', 'general'),
      headerPrimary: row('admin_theme_old_headerPrimary', 'items'),
      validationError: row('admin_theme_color_validationError', 'general'),
      textValidationError: row('admin_theme_color_validationErrorText', 'general'),
    },
  },
  {
    title: 'admin_theme_group_buttons',
    colours: {
      buttonPrimary: row('admin_theme_color_primaryButton', 'main button'),
      textButtonPrimary: row('admin_theme_color_primaryButtonLabel', 'main button'),
      buttonSecondary: row('admin_theme_color_secondaryButton', 'general'),
      textButtonSecondary: row('admin_theme_color_secondaryButtonLabel', 'general'),
      buttonTertiary: row('admin_theme_color_tertiaryButton', 'general'),
      textButtonTertiary: row('admin_theme_color_tertiaryButtonLabel', 'general'),
    },
  },
  {
    title: 'admin_theme_group_bars',
    colours: {
      topBar: row('admin_theme_old_topBar', 'bar on every page'),
      textTopBar: row('admin_theme_old_textTopBar', 'bar on every page'),
      subBar: row('admin_theme_old_subBar', 'general'),
      textSubBar: row('admin_theme_old_textSubBar', 'general'),
    },
  },
  {
    title: 'admin_theme_group_menu',
    colours: {
      menuBackground: row('admin_theme_old_menuBackground', 'side menu'),
      textMenu: row('admin_theme_old_textMenu', 'side menu'),
      menuHover: row('admin_theme_old_menuHover', 'side menu'),
    },
  },
  {
    title: 'admin_theme_group_map',
    colours: {
      positionTrackingBackground: row('admin_theme_color_positionTrackingButton', 'main'),
      textPositionTracking: row('admin_theme_color_positionTrackingButtonLabel', 'position sought'),
      textPositionTrackingActive: row('admin_theme_color_positionTrackingButtonLabelActive', 'position found'),
      labelBackground: row('admin_theme_old_labelBackground', 'main'),
      textLabel: row('admin_theme_old_textLabel', 'main'),
    },
  },
  {
    title: 'admin_theme_group_scores',
    colours: {
      propertiesBackground: row('admin_theme_old_propertiesBackground', 'main'),
      textProperties: row('admin_theme_color_propertyBoxLabel', 'main'),
    },
  },
  {
    title: 'admin_theme_group_assignments',
    colours: {
      itemBackground: row('admin_theme_color_assignmentBoxBackground', 'items'),
      textItem: row('admin_theme_color_assignmentBoxText', 'items'),
    },
  },
  {
    title: 'admin_theme_group_chat',
    colours: {
      chatMessageReceived: row('admin_theme_color_chatReceived', 'chat'),
      textChatMessageReceived: row('admin_theme_color_chatReceivedText', 'chat'),
      textTimestampReceived: row('admin_theme_old_textTimestampReceived', 'chat'),
      chatMessageSent: row('admin_theme_color_chatSent', 'chat'),
      textChatMessageSent: row('admin_theme_color_chatSentText', 'chat'),
      textTimestampSent: row('admin_theme_old_textTimestampSent', 'chat'),
      chatInput: row('admin_theme_color_chatInputField', 'chat'),
      textChatInput: row('admin_theme_color_chatInputFieldText', 'chat'),
    },
  },
  {
    title: 'admin_theme_group_alerts',
    colours: {
      alert: row('admin_theme_color_alert', { notices: ['alert'] }),
      alertSuccess: row('admin_theme_color_alertSuccess', { notices: ['alertSuccess'] }),
      alertWarning: row('admin_theme_color_alertWarning', { notices: ['alertWarning'] }),
      alertError: row('admin_theme_color_alertError', { notices: ['alertError'] }),
      textAlert: allNotices,
      textAlertLink: { ...allNotices, title: 'admin_theme_old_textAlertLink' },
    },
  },
];

/**
 * Object.assign lets a later group win if a colour stands in two. The groups are Partial, so the
 * cast is what claims that every colour has a row: one left out compiles, but looking it up throws
 * when its effect is read.
 */
const effects = Object.assign({}, ...oldColourGroups.map(({ colours }) => colours)) as Record<OldColour, OldColourRow>;

/** The state of the preview of the older interface. */
export interface OldPreview {
  page: ExamplePage;
  isMenuOpen: boolean;
  /**
   * Changed by the two position effects alone; other picks carry it over.
   */
  trackingActive: boolean;
}

/** Turns the preview to where a colour that was just picked shows. */
export function previewAfter(colour: OldColour, now: OldPreview): OldPreview {
  const { effect } = effects[colour];
  // The bar is in sight wherever the preview stands, so the same object goes back, with an open
  // menu left open.
  if (effect === 'bar on every page') return now;
  // The menu opens over the present page, which therefore stays.
  if (effect === 'side menu') return { ...now, isMenuOpen: true };
  // Each effect from here on shows on a page itself, so the menu is closed first.
  const next = { ...now, isMenuOpen: false };
  // Both "general" and "main" have such buttons: from "general" the preview stays put, from "chat"
  // it goes to "main".
  if (effect === 'main button') return { ...next, page: now.page === 'general' ? 'general' : 'main' };
  // Both colours show on the main page and differ in the state of tracking: "position found" turns
  // it on, "position sought" off.
  if (effect === 'position found' || effect === 'position sought') {
    return { ...next, page: 'main', trackingActive: effect === 'position found' };
  }
  // The named effects are dealt with above, so a string left here is a page. The object with
  // notices leads to "main"; which ones to show comes from noticesFor.
  return { ...next, page: typeof effect === 'string' ? effect : 'main' };
}

/** The notices on which the colour shows, in the order in which they come. */
export function noticesFor(colour: OldColour): readonly NoticeColour[] {
  const { effect } = effects[colour];
  // An empty list means that the colour belongs to no notice, as with every effect that is a
  // string.
  return typeof effect === 'string' ? [] : effect.notices;
}
