import { pageRouter } from './page.ts';
import { phone, type Stop } from './phone/phone.ts';

/**
 * Lets the phone's way back, in the app or in a browser, close what lies over the page, which stays. Gives the function that
 * ends that.
 */
export const closeOnBack = (close: () => void): Stop =>
  phone.isApp ? phone.onBack(close) : pageRouter().history.layOver(close);
