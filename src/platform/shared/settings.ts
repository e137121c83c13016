import { currentRunning } from './running.ts';

/** Settings that a deployment tells every client. Other layers add their fields. */
export interface PublicSettings {
  /** This server's own address, without a slash at its end. */
  SERVER_URL?: string;
  /** Address below which stored files are found by their keys, without a slash at its end. */
  S3_BASE_URL?: string;
}

/** Settings that only the server knows. Other layers add their fields. */
export interface PrivateSettings {
  /** Where mail is handed in, as "smtps://user:password@host"; without it mails land in the data folder. */
  MAIL_URL?: string;
  /** The sender of mails that name none. */
  MAIL_FROM?: string;
  /** Lets the server reach addresses of its own network, such as local stand-ins of outside services. */
  ALLOW_PRIVATE_ADDRESSES?: boolean;
  /** Where files are stored; without it they stand in the data folder. */
  S3_BUCKET?: string;
  /** The account that may read and write there. */
  AWS_ACCESS_KEY_ID?: string;
  /** The secret of the account in `AWS_ACCESS_KEY_ID`. */
  AWS_SECRET_ACCESS_KEY?: string;
  /** The address of another object storage that is asked in the same way. */
  S3_ENDPOINT?: string;
  /** The region of the bucket, such as "eu-central-1"; without it Ireland, "eu-west-1". */
  S3_REGION?: string;
}

let ofThisPage: () => PublicSettings = () => ({});

/** The page's client provides the settings that the server told it; screens that read them follow a change. */
export function providePublicSettings(read: () => PublicSettings): void {
  ofThisPage = read;
}

/** The public settings: on the server its own, elsewhere those that the page's server sent. */
export const publicSettings = (): Readonly<PublicSettings> => currentRunning()?.settings ?? ofThisPage();
