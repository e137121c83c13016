const run = String.raw`[^\s@"\\<>()[\].,;:]+`;
// Nothing that ends the quotation may stand in it: the rest could be somebody else's address.
const localPart = String.raw`(?:${run}(?:\.${run})*|"[^"\\\r\n]+")`;
const domain = String.raw`(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})`;
const address = new RegExp(`^${localPart}@${domain}$`, 'i');

/** Whether players can be reached by mail at what they typed. */
export const isContactAddress = (typed: string): boolean => address.test(typed);
