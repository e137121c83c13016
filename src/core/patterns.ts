// A host of at least two labels; no user name before it, which serves to disguise where an address leads.
const label = String.raw`[\p{L}\p{N}][\p{L}\p{N}_-]*`;
const afterScheme = String.raw`(?:${label}\.)+${label}(?::\d{1,5})?(?:[/?#]\S*)?$`;

/** A web address. */
export const re_weburl = new RegExp(`^https?://${afterScheme}`, 'iu');
/** A web address that travels encrypted. */
export const re_httpsurl = new RegExp(`^https://${afterScheme}`, 'iu');

/** The patterns for the fields of forms, by name. Each describes the whole value. */
export const patterns = {
  PIN: /^\d{4}$/,
  trovelPassword: /^(?=.*\d)(?=.*[a-z])(?=.*[A-Z]).{6,32}$/s,
  URL: re_weburl,
  HTTPS: re_httpsurl,
  /** Seconds. */
  video_length: /^([1-9]|[12]\d|30)$/,
  video_length_extended: /^([1-9]|[1-5]\d|60)$/,
  wikitude_target_name: /^[A-Za-z0-9_ -]{1,28}$/,
  /** Letters with accents are letters, too: a check has to find the "grün" that an action has written. */
  alpha_numeric: /^[\p{Script=Latin}\d]+$/u,
  email: /^[^\s@,;<>"]+@[^\s@,;<>".]+(\.[^\s@,;<>".]+)+$/,
  integer: /^[+-]?\d+$/,
  number: /^[+-]?\d+(\.\d+)?$/,
} satisfies Record<string, RegExp>;

export type PatternName = keyof typeof patterns;

/** Whether a field's value has the form that the field names. */
export const matchesPattern = (name: PatternName, value: string): boolean => patterns[name].test(value);

/** Whether a text can be a team's PIN. */
export const pincodeValidator = (pin: string | null | undefined): boolean => matchesPattern('PIN', pin ?? '');

/** Whether an address that may be left out is fit for a mail: absent, or encrypted. */
export const validateURL = (address: string | null | undefined): boolean => !address || re_httpsurl.test(address);
