import { z } from 'zod';
import { globals } from '#core/globals.ts';
import { textLanguages } from '#core/i18n/text-languages.ts';
import type { PrivateSettings, PublicSettings } from '#core/settings.ts';
import { log } from '#platform/server/log.ts';
import type { ServerSettings } from '#platform/server/server.ts';

type Kinds<Settings> = { readonly [Name in keyof Settings]-?: z.ZodType<NonNullable<Settings[Name]>> };

const yes = z.boolean();
const text = z.string();
/** Paths are put behind it: without its beginning, or with a slash at its end, it would lead nowhere. */
const address = text.regex(
  /^https?:\/\/\S*[^\s/]$/,
  'It has to look like "https://games.example", without a slash at its end',
);
const mailbox = text.regex(/[^\s@]@[^\s@]/, 'It needs an email address, such as "City Games <games@games.example>"');
const texts = z.array(text);
const number = z.number();
const byLanguage = z.record(text, text);

/** The public settings: visitors get these and nothing else, as a secret may have slipped into the public part. */
const shown: Kinds<PublicSettings> = {
  ADMIN_SHOW_ALL_LOCATIONS: yes,
  app: text,
  appName: text,
  appStore: z.strictObject({ google: text.optional(), apple: text.optional() }),
  build: number,
  capacity: number,
  companyName: text,
  creditPackages: z.array(z.strictObject({ credits: number, price: number })),
  CUSTOM_MAPS: z.record(text, z.strictObject({ label: byLanguage, url: text, polyColor: text, polyOpacity: number })),
  customApp: text,
  DEBUG: yes,
  DEFAULT_LANG: z.enum(textLanguages),
  defaultAdvancedPush: yes,
  donation: z.strictObject({ name: text, url: text }),
  exceptionThemes: z.strictObject({
    settings: z.strictObject({ themes: texts, stringPrefix: text }).optional(),
  }),
  features: texts,
  invoicing: text,
  LANG_PRIORITY: z.array(z.enum(Object.keys(globals.LANGUAGE_FLAG_ICONS))),
  lobbyData: z.strictObject({
    customApp: text.optional(),
    locationId: text.optional(),
    locations: z.array(z.strictObject({ id: text })).optional(),
  }),
  lobbyLocation: text,
  LOCATION_UPDATE_INTERVAL: number,
  magicLogin: z.record(
    text,
    z.strictObject({
      text: text.optional(),
      username: text,
      password: text,
      magicLoginButtonText: byLanguage.optional(),
    }),
  ),
  MAPBOX_API_KEY_NEW: text,
  MAPBOX_API_KEY: text,
  MAPBOX_MAP_NEW: text,
  MAPBOX_MAP_SAT: text,
  MAPBOX_MAP: text,
  MAPBOX_NEWMAP: yes,
  minAccuracy: number,
  ONESIGNAL_APP_ID: text,
  OPEN_MAPS_URL: text,
  PASSWORD_VALID_FOR_DAYS: number,
  PRIVACY_EMAIL: mailbox,
  push_notifications: yes,
  S3_BASE_URL: address,
  seller: z.strictObject({
    name: text,
    address: texts,
    country: text,
    taxId: text,
    vatPercent: number,
    footer: text.optional(),
  }),
  SERVER_URL: address,
  SHOW_API_SETTINGS: yes,
  speaks: yes,
  STRIPE_PUBLIC: text,
  TUTORIALS_URL: z.strictObject({ nl: text.optional(), en: text.optional() }),
  VERBOSE: yes,
  WORKER_URL: address,
};

const hidden: Kinds<PrivateSettings> = {
  ALLOW_PRIVATE_ADDRESSES: yes,
  AWS_ACCESS_KEY_ID: text,
  AWS_SECRET_ACCESS_KEY: text,
  AZURE_SPEECH_KEY: text,
  AZURE_SPEECH_REGION: text,
  AZURE_SPEECH_URL: address,
  BOKUN_SETTINGS: z.array(z.strictObject({ DOMAIN: text, APP_API_KEY: text, APP_API_SECRET: text, APP_SCOPE: text })),
  BOKUN_URL: text,
  EXAMPLE_GAME: yes,
  FIRST_ACCOUNT: z.strictObject({ username: text.optional(), password: text.optional(), email: text.optional() }),
  IS_WORKER: yes,
  MAIL_ADMIN: mailbox,
  MAIL_CONTENT_URL: address,
  MAIL_FROM: mailbox,
  MAIL_URL: text.regex(/^smtps?:\/\//, 'It has to look like "smtps://user:password@mail.example"'),
  OLDEST_BUILD: number,
  PLAY_HT_VOICES: z.record(text, z.union([text, z.strictObject({ value: text, ultra: yes.optional() })])),
  PLAYHT_SECRET: text,
  PLAYHT_SPEED: number,
  PLAYHT_URL: address,
  PLAYHT_USERID: text,
  POSTMARK_SETTINGS: z.record(
    text,
    z.strictObject({ POSTMARK_MAIL_FROM_EMAILS: texts.optional(), POSTMARK_SERVER_TOKEN: text.optional() }),
  ),
  POSTMARK_URL: address,
  S3_BUCKET: text,
  S3_ENDPOINT: address,
  S3_REGION: text,
  STRIPE_SECRET: text,
  STRIPE_URL: address,
  STRIPE_WEBHOOK_SECRET: text,
  WEBSITE_URL: text,
};

const parts: Record<keyof ServerSettings, Readonly<Record<string, z.ZodType>>> = { public: shown, private: hidden };

type Name = keyof PublicSettings | keyof PrivateSettings;

/** What goes wrong while the first setting is there and the second one isn't. */
const pairs: readonly [given: Name, missing: Name, consequence: string][] = [
  ['seller', 'STRIPE_SECRET', 'No credits are sold'],
  ['STRIPE_SECRET', 'seller', 'No credits are sold'],
  ['STRIPE_SECRET', 'STRIPE_WEBHOOK_SECRET', 'No credits are sold, as nobody could tell who has paid'],
  ['MAIL_URL', 'MAIL_FROM', 'Mails leave without a sender'],
  ['MAIL_URL', 'SERVER_URL', 'Links in mails lead to "localhost", where nobody finds this server'],
  ['MAIL_URL', 'MAIL_ADMIN', 'The workbooks for each month’s bills are not made, also not later'],
];

/**
 * The settings without what visitors must not get. The log names what nobody reads, what is missing beside others, and
 * values of a wrong kind, which stay: the server starts with them as it did before.
 */
export function knownSettings(settings: ServerSettings): ServerSettings {
  for (const part of ['public', 'private'] as const) {
    for (const [name, value] of Object.entries(settings[part])) {
      for (const fault of faultsOf(part, name, value)) log(`Setting ${part}.${name}${fault}`);
    }
  }
  const has = (name: Name) => !!Reflect.get(Object.hasOwn(shown, name) ? settings.public : settings.private, name);
  for (const [given, missing, consequence] of pairs) {
    if (has(given) && !has(missing)) log(`${consequence}: ${given} is set and ${missing} is not`);
  }
  const known = Object.entries(settings.public).filter(([name]) => Object.hasOwn(shown, name));
  return { ...settings, public: Object.fromEntries(known) };
}

/** What is wrong with a setting, without its value. */
function faultsOf(part: keyof ServerSettings, name: string, value: unknown): string[] {
  const other = part === 'public' ? 'private' : 'public';
  if (Object.hasOwn(parts[part], name)) {
    const issues = value === null ? [] : (parts[part][name]?.safeParse(value).error?.issues ?? []);
    return issues.map(({ path, message }) => `${path.map(step => `.${String(step)}`).join('')}: ${message}`);
  }
  if (!Object.hasOwn(parts[other], name)) return [' is unknown, and has no effect: docs/settings.md lists all'];
  const secret = part === 'public' ? '. If it is a secret, replace it: visitors may have read it' : '';
  return [` has no effect: it belongs to the part "${other}"${secret}`];
}
