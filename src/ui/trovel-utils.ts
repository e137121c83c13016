import { vimeo_parser, youtube_parser } from '#core/addresses.ts';
import { applyBorder, applyStroke, applyText } from '#core/colour-classes.ts';
import { stringToHex } from '#core/colours.ts';
import { circlePolygon, type Pair, type Position, randomLatLng, trimGeoLocation } from '#core/geometry.ts';
import type { Marked } from '#core/i18n/keys.ts';
import { translatePrioritized } from '#core/languages.ts';
import { pincodeValidator, re_httpsurl, re_weburl, validateURL } from '#core/patterns.ts';
import { randomCode, safeFileName, trimString } from '#core/texts.ts';
import { constructNewTheme, oldThemesInUse } from '#core/theme-conversion.ts';
import { secondsToString, toMinutesAndSecondsTimeString } from '#core/time.ts';
import {
  getCastedValue,
  intersectionObjects,
  isStateDifferent,
  moveToArrayIndex,
  sortArrayByProps,
  stringToBoolean,
} from '#core/values.ts';
import { humanReadableActionType } from '#model/content/action-captions.ts';
import { GameTypes } from '#model/content/game-types.ts';
import { Themes } from '#model/office/themes.ts';
import { randomId } from '#platform/shared/ids.ts';
import { dataURLToBlob, getImageSize, resizeImage, srcToFile } from './images.ts';
import { setLanguageByRole } from './interface-language.ts';
import { redirectGroup, redirectLoggedInUser } from './login-redirect.ts';
import { noticeLater } from './notices.ts';
import { createTeamsExcel } from './teams-spreadsheet.ts';

/** Utilities for the back office, the game leader's console and the older player screens, under one name. */
export const TrovelUtils = {
  constructCirclePolygon(centre: Position, radius: number, longitudeFirst = false): Pair[] {
    return circlePolygon(centre, radius)[longitudeFirst ? 'LngLat' : 'LatLng'];
  },
  getRandomLatLng: randomLatLng,
  trimGeoLocation,

  getCastedValue,
  stringToBoolean,
  intersectionObjects,
  moveToArrayIndex,
  sortArrayByProps,
  isStateDifferent,

  secondsToString,
  toMinutesAndSecondsTimeString,
  humanReadableActionType,
  translatePrioritized,
  trimString,
  safeFileName,
  randomCode,
  randomString: randomId,
  pincodeValidator,

  youtube_parser,
  vimeo_parser,
  validateURL,
  re_weburl,
  re_httpsurl,

  applyText,
  applyBorder,
  applyStroke,
  stringToHex,
  constructNewTheme,
  getOldThemes: () => oldThemesInUse(Themes.live.find({}, { sort: { createdAt: 1 } }), GameTypes.live.find()),

  srcToFile,
  dataURLToBlob,
  resizeImage,
  getImageSize,
  createTeamsExcel,

  setDefaultLanguage: () => setLanguageByRole(),
  redirectLoggedInUser: () => redirectLoggedInUser('old'),
  redirectGroup: (groupId: string, forceRoute?: string) => redirectGroup('old', { _id: groupId }, forceRoute),
  /** `options` take the place of the link when they are given. */
  sAlertTimeout(
    message: Marked,
    milliseconds: number,
    kind?: string,
    link?: string,
    linkId?: string,
    options: Record<string, unknown> = { link, linkId },
  ): void {
    noticeLater(message, milliseconds, kind, options);
  },
};
