import { quotedName } from '#core/contact-address.ts';

/** What a new customer fills in. */
export interface Registration {
  firstName: string;
  lastName: string;
  companyName?: string;
  username?: string;
  email: string;
  password: string;
}

// Characters between the dots of an address: none that separates addresses or has a meaning in them.
const run = String.raw`[^<>()[\].,;:\s@"]`;
const emailAddress = new RegExp(`^(?:${run}+(?:\\.${run}+)*|${quotedName})@(?:${run}+\\.)+${run}{2,}$`);

export const isStrongPassword = (password: string): boolean =>
  password.length >= 8 && [/\d/, /[a-z]/, /[A-Z]/].every(kind => kind.test(password));

const isFilled = (value: string) => value.length > 0;

/** Whether what stands in a field will do. */
export const registrationRules: Record<keyof Registration, (value: string) => boolean> = {
  firstName: isFilled,
  lastName: isFilled,
  companyName: () => true,
  username: isFilled,
  email: value => emailAddress.test(value),
  password: isStrongPassword,
};
