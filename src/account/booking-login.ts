import { pageClient } from '#platform/client/page.ts';

/** What the booking platform gives the sign-in page in its address, with six random characters of ours. */
interface BokunData {
  domain?: string;
  hmac?: string;
  timestamp?: string;
  user?: string;
  randomCode: string;
}

/** Signs in and connects the account with the booking platform. */
export const loginWithBokun = (username: string, password: string, bokunData: BokunData): Promise<void> =>
  pageClient().login('bokunLogin', { username, password, bokunData });
