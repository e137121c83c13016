import { isMailAddress } from '#core/contact-address.ts';

/** What a new customer fills in. */
export interface Registration {
  firstName: string;
  lastName: string;
  companyName?: string;
  username?: string;
  email: string;
  password: string;
}

export const isStrongPassword = (password: string): boolean =>
  password.length >= 8 && [/\d/, /[a-z]/, /[A-Z]/].every(kind => kind.test(password));

const isFilled = (value: string) => value.length > 0;

/** Whether what stands in a field will do. */
export const registrationRules: Record<keyof Registration, (value: string) => boolean> = {
  firstName: isFilled,
  lastName: isFilled,
  companyName: () => true,
  username: isFilled,
  email: isMailAddress,
  password: isStrongPassword,
};
