export type { PrivateSettings, PublicSettings } from '#platform/shared/settings.ts';

/** A text in several languages, by language code. */
type ByLanguage = Record<string, string>;

/** A map style that maps and theme editor offer beside the built-in ones. */
export interface MapStyleSettings {
  label: ByLanguage;
  url: string;
  /** Fill colour and opacity of the trigger circles on this style. */
  polyColor: string;
  polyOpacity: number;
}

/** The demo account of an edition's one-tap login. */
export interface MagicLoginSettings {
  /** The button's text on the older sign-in page. */
  text?: string;
  username: string;
  password: string;
  /** The button's text on the newer sign-in pages. */
  magicLoginButtonText?: ByLanguage;
}

/** The application's keys at one domain of the booking platform. */
export interface BookingDomainSettings {
  /** The customer's sub-domain. The application there sends its notices of bookings to "/bookings/" and this name. */
  DOMAIN: string;
  APP_API_KEY: string;
  APP_API_SECRET: string;
  APP_SCOPE: string;
}

/** Accounts at the e-mail service, by name; `default` serves customers without their own. */
export type MailSenderSettings = Record<
  string,
  { POSTMARK_MAIL_FROM_EMAILS?: string[]; POSTMARK_SERVER_TOKEN?: string }
>;

/** A voice id, or a voice of the speech service's high-quality kind. */
export type VoiceSettings = string | { value: string; ultra?: boolean };

/** Who sells the credits, as it stands on their invoices. */
export interface SellerSettings {
  name: string;
  /** The lines of the address, without the country's name. */
  address: string[];
  /** ISO code. */
  country: string;
  taxId: string;
  /** The tax that buyers pay, except those who owe it at home. */
  vatPercent: number;
  /** What else an invoice has to say: the company's register, a bank account. */
  footer?: string;
}

declare module '#platform/shared/settings.ts' {
  interface PublicSettings {
    /** Edition key: chooses the white-label look and the sign-in page. */
    app?: string;
    /** The product’s name, in titles and mails. */
    appName?: string;
    /** Store addresses of the phone app. */
    appStore?: { google?: string; apple?: string };
    /** The operator’s name, in mails and agreements. */
    companyName?: string;
    /** Where people ask about their data. */
    PRIVACY_EMAIL?: string;
    /** Build number of the running app. */
    build?: number;
    /** A second server that answers slow questions of the back office. */
    WORKER_URL?: string;
    /** Language of people for whom nothing better is known. */
    DEFAULT_LANG?: string;
    /** The player languages, the most preferred first. */
    LANG_PRIORITY?: string[];
    /** "credits": customers pay from a balance; anything else: a contract with a `capacity`. */
    invoicing?: string;
    /** Concurrent users included in a contract. */
    capacity?: number;
    /** The seller of credits; without one none are sold. */
    seller?: SellerSettings;
    /** What the credits cost, in euros without tax, in place of the usual prices. */
    creditPackages?: { credits: number; price: number }[];
    /** Feature flags of customers whose own settings name none. */
    features?: string[];
    /** Set by the server: it has an account with a service that speaks texts. Without one they become a tone. */
    speaks?: boolean;
    /** Edition key that a device keeps and prefers to `app`. */
    customApp?: string;
    /** Where players may open a lobby of their own: without `customApp` in every edition. */
    lobbyData?: { customApp?: string; locationId?: string; locations?: { id: string }[] };
    /** Has no effect: `lobbyData` names the Locations in which lobbies open. */
    lobbyLocation?: string;
    /** One-tap demo logins, by edition key. Nobody can change the password or addresses of an account that stands here. */
    magicLogin?: Record<string, MagicLoginSettings>;
    /** Metres: a position counts only when it is more accurate than this. */
    minAccuracy?: number;
    /** Milliseconds between two position reports of a phone. */
    LOCATION_UPDATE_INTERVAL?: number;
    /**
     * Where maps without a key of the map service find the styles "liberty", "positron" and "dark": the address of the
     * folder that holds them, without a slash at its end. By default the public service OpenFreeMap; "" for none.
     */
    OPEN_MAPS_URL?: string;
    /** The key of the map service: for the older maps, the office and the console. */
    MAPBOX_API_KEY?: string;
    /**
     * The address of a map style of the operator’s own, for the older maps. As in all settings of map styles, only a
     * classic style of Mapbox can be shown, none that is built on "Mapbox Standard".
     */
    MAPBOX_MAP?: string;
    /** The older maps use the standard street style in place of `MAPBOX_MAP`. */
    MAPBOX_NEWMAP?: boolean;
    /** The key of the map service for the players’ newer map. */
    MAPBOX_API_KEY_NEW?: string;
    /** The style of the players’ newer map: a classic one. */
    MAPBOX_MAP_NEW?: string;
    /** The style with aerial pictures: a classic one. */
    MAPBOX_MAP_SAT?: string;
    /** Further map styles, classic ones; one under the key of a built-in style takes its place. */
    CUSTOM_MAPS?: Record<string, MapStyleSettings>;
    /** Themes whose players read texts of their own, kept under the prefix. */
    exceptionThemes?: { settings?: { themes: string[]; stringPrefix: string } };
    /** Whom the greeting card of snowy groups asks to support. */
    donation?: { name: string; url: string };
    /** The account at the service for push notifications. */
    ONESIGNAL_APP_ID?: string;
    /** Has no effect: phones of the app get push notifications by `ONESIGNAL_APP_ID`. */
    push_notifications?: boolean;
    /** The key with which the browser's client of the payment provider opens a checkout. */
    STRIPE_PUBLIC?: string;
    /** After so many days a password has to be changed. */
    PASSWORD_VALID_FOR_DAYS?: number;
    /** The back office offers the booking-platform page. */
    SHOW_API_SETTINGS?: boolean;
    /** The Location overview may list all Locations, however many there are. */
    ADMIN_SHOW_ALL_LOCATIONS?: boolean;
    /** Where the maker's web site explains the back office: in Dutch, and for everybody else. */
    TUTORIALS_URL?: { nl?: string; en?: string };
    /** New game types open their push page in its advanced mode. */
    defaultAdvancedPush?: boolean;
    /** More lines in the server's log. */
    VERBOSE?: boolean;
    /** Maps take every position, however inaccurate. */
    DEBUG?: boolean;
  }

  interface PrivateSettings {
    /** The operator's own address: notices and invoices go there. */
    MAIL_ADMIN?: string;
    /** Where the folder "email" with the pictures of mails stands; without it on this server. */
    MAIL_CONTENT_URL?: string;
    /** The operator's web site, named in mails. */
    WEBSITE_URL?: string;
    /** The booking platform's address, with "*" in place of a customer's sub-domain. */
    BOKUN_URL?: string;
    /** The keys at the booking platform, by domain. */
    BOKUN_SETTINGS?: BookingDomainSettings[];
    /** Where the e-mail service stands, without a slash at its end. */
    POSTMARK_URL?: string;
    /** The accounts at the e-mail service, for customers who send as themselves. */
    POSTMARK_SETTINGS?: MailSenderSettings;
    /** Where the payment provider stands, without a slash at its end. */
    STRIPE_URL?: string;
    /** The secret key at the payment provider; without it no credits are sold. */
    STRIPE_SECRET?: string;
    /**
     * Signs what the provider tells the address "/payments": finished and expired checkouts, and refunds. Without it no
     * credits are sold.
     */
    STRIPE_WEBHOOK_SECRET?: string;
    /** The key of a speech resource at Azure: with its region, it speaks the texts. */
    AZURE_SPEECH_KEY?: string;
    /** The region of that resource, such as "westeurope". */
    AZURE_SPEECH_REGION?: string;
    /** Where Azure's speech service stands, unless at the public address of the region; without a slash at its end. */
    AZURE_SPEECH_URL?: string;
    /** Where a speech service stands that is asked as PlayHT was, which has closed; without a slash at its end. */
    PLAYHT_URL?: string;
    /** The account at the service of `PLAYHT_URL`. */
    PLAYHT_USERID?: string;
    /** The secret of that account. Without it and a key for Azure, a short tone stands in for every text. */
    PLAYHT_SECRET?: string;
    /** How fast texts are spoken, by either service: 1 is the usual speed. */
    PLAYHT_SPEED?: number;
    /** The voice for each language of customers who chose none, by its name at the service: "nl-NL-ColetteNeural". */
    PLAY_HT_VOICES?: Record<string, VoiceSettings>;
    /** Phone apps of an older build have to be updated. */
    OLDEST_BUILD?: number;
    /** This server does the slow work: see `WORKER_URL`. */
    IS_WORKER?: boolean;
  }
}
