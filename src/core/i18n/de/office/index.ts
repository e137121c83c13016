import type { texts as keys } from '#core/i18n/en/office/index.ts';
import { actionChoices } from './action-choices.ts';
import { actionEffects } from './action-effects.ts';
import { actionForms } from './action-forms.ts';
import { actionMessages } from './action-messages.ts';
import { actions } from './actions.ts';
import { agreement } from './agreement.ts';
import { bookings } from './bookings.ts';
import { common } from './common.ts';
import { credits } from './credits.ts';
import { endOfGameEmail } from './end-of-game-email.ts';
import { gameTypes } from './game-types.ts';
import { groups } from './groups.ts';
import { invoices } from './invoices.ts';
import { locations } from './locations.ts';
import { media } from './media.ts';
import { mediaForms } from './media-forms.ts';
import { properties } from './properties.ts';
import { push } from './push.ts';
import { settings } from './settings.ts';
import { shell } from './shell.ts';
import { statistics } from './statistics.ts';
import { themeColours } from './theme-colours.ts';
import { themes } from './themes.ts';
import { trackers } from './trackers.ts';
import { triggers } from './triggers.ts';

export const texts: Record<keyof typeof keys, string> = {
  ...actionChoices,
  ...actionEffects,
  ...actionForms,
  ...actionMessages,
  ...actions,
  ...agreement,
  ...bookings,
  ...common,
  ...credits,
  ...endOfGameEmail,
  ...gameTypes,
  ...groups,
  ...invoices,
  ...locations,
  ...media,
  ...mediaForms,
  ...properties,
  ...push,
  ...settings,
  ...shell,
  ...statistics,
  ...themeColours,
  ...themes,
  ...trackers,
  ...triggers,
};
