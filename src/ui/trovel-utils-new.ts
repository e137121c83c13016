/*
 * Gathers functions of many modules into one object under the names that the player interface
 * calls. Most entries are the functions themselves; the few wrappers fix an argument, drop one or
 * reshape a result. The object keeps no state of its own.
 */
import { colorLuminance, rgb2hex, stringToHex, translateColorToHex } from '#core/colours.ts';
import { getSendEndEmailText } from '#core/end-email-text.ts';
import { circlePolygon, distanceAndAngle } from '#core/geometry.ts';
import type { Marked } from '#core/i18n/keys.ts';
import { parseMarkdown } from '#core/inline-marks.ts';
import { mediaObjTranslate } from '#core/languages.ts';
import { fillLayer, isSameOnMap, type MapTrigger, polygonFeature } from '#core/map-shapes.ts';
import { getMobileOperatingSystem } from '#core/operating-system.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { trimString } from '#core/texts.ts';
import { secondsToHMSString, utcDiffToNow } from '#core/time.ts';
import { actionTypeToCaption } from '#model/content/action-captions.ts';
import { randomId } from '#platform/shared/ids.ts';
import { getCustomAppKey } from './edition.ts';
import { retrieveCorrectLogoUrl, uploadIconIfNecessary } from './icons.ts';
import { calculateDimensions, srcToFile } from './images.ts';
import { setDefaultLanguage } from './interface-language.ts';
import { type PlayersGroup, redirectGroup, redirectLoggedInUser } from './login-redirect.ts';
import { noticeLater } from './notices.ts';

/** The utilities of the player interface. */
export const TrovelUtilsNew = {
  // Fixes the interface to 'new', so callers name only the group and, if they want one, a route.
  redirectGroup: (group: PlayersGroup, forceRoute?: string) => redirectGroup('new', group, forceRoute),
  // Buttons use this as their handler: the event that they hand over means nothing.
  redirectLoggedInUser: () => redirectLoggedInUser('new'),
  constructCirclePolygon: circlePolygon,
  /** `fields` take the place of the notice's usual ones. */
  sAlertTimeout(
    theme: PlayerTheme,
    message: Marked,
    milliseconds: number,
    kind?: string,
    link?: string,
    linkId?: string,
    fields: Record<string, unknown> = { theme, link, linkId, type: kind, message },
  ): void {
    // `theme`, `link` and `linkId` reach the notice only through the default of `fields`. A caller
    // that gives its own `fields` must put them in again if the notice needs them: `{ timeout:
    // 2000 }` alone carries no link.
    noticeLater(message, milliseconds, kind, fields);
  },
  trimString,
  actionTypeToCaption,
  randomString: randomId,
  srcToFile,
  setDefaultLanguage,
  mediaObjTranslate,
  // Callers get the result wrapped in an object and read its `equal`. Either list may be missing,
  // and the comparison is the map's own, not one of identity.
  arraysAreEqual: (next?: readonly MapTrigger[] | null, shown?: readonly MapTrigger[] | null) => ({
    equal: isSameOnMap(next, shown),
  }),
  createGeoJSONSource: polygonFeature,
  createGeoJSONLayerStyle: fillLayer,
  colorLuminance,
  translateColorToHex,
  stringToHex,
  rgb2hex,
  getCustomAppKey,
  // The wrapper keeps arguments of a caller, such as an event, from reaching the function.
  getMobileOperatingSystem: () => getMobileOperatingSystem(),
  parseMarkdown,
  utcDiffToNow,
  secondsToHMSString,
  calculateDistanceAndAngle: distanceAndAngle,
  calculateDimensions,
  retrieveCorrectLogoUrl,
  getSendEndEmailText,
  uploadIconIfNecessary,
};
