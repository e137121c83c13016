import { currentRunning } from './running.ts';

/** What a deployment tells every client. Other layers add their fields. */
export interface PublicSettings {
  /** This server's own address, without a slash at its end. */
  SERVER_URL?: string;
}

/** What only the server knows. Other layers add their fields. */
export interface PrivateSettings {
  /** Where mail is handed in, as "smtps://user:password@host"; without it mails land in the data folder. */
  MAIL_URL?: string;
  /** The sender of mails that name none. */
  MAIL_FROM?: string;
  /** Lets the server reach addresses of its own network, such as local stand-ins of outside services. */
  ALLOW_PRIVATE_ADDRESSES?: boolean;
}

let ofThisPage: () => PublicSettings = () => ({});

/** The page's client gives what the server told it; screens that read it follow a change. */
export function providePublicSettings(read: () => PublicSettings): void {
  ofThisPage = read;
}

/** On the server those of the running server, elsewhere those that the page's server sent. */
export const publicSettings = (): Readonly<PublicSettings> => currentRunning()?.settings ?? ofThisPage();
