const run = String.raw`[^\s@"\\<>()[\].,;:]+`;
/**
 * A name in quotes, before the "@" of any address. Nothing that ends the quotation may stand in it: the rest could be
 * somebody else's address.
 */
export const quotedName = String.raw`"[^"\\\r\n]+"`;
const localPart = String.raw`(?:${run}(?:\.${run})*|${quotedName})`;
const domain = String.raw`(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})`;
const address = new RegExp(`^${localPart}@${domain}$`, 'i');

// Characters between the dots of an address: none that separates addresses or has a meaning in them.
const label = String.raw`[^\s<>()[\].,;:@"]`;
const anyAddress = new RegExp(String.raw`^(?:${label}+(?:\.${label}+)*|${quotedName})@(?:${label}+\.)+${label}{2,}$`);

/** Whether a text has the form of an e-mail address, in whatever letters its host is written. */
export const isMailAddress = (typed: string): boolean => anyAddress.test(typed);

/** Whether a typed text is an address at which players can be reached by mail. */
export const isContactAddress = (typed: string): boolean => address.test(typed);
