import { pageClient } from '#platform/client/page.ts';

/** The data that the booking platform puts into the address of the sign-in page, behind six random characters. */
interface BokunData {
  [parameter: string]: string | undefined;
  randomCode: string;
}

/** Signs in and connects the account with the booking platform. */
export const loginWithBokun = (username: string, password: string, bokunData: BokunData): Promise<void> =>
  pageClient().login('bokunLogin', { username, password, bokunData });
