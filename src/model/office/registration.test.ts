/*
 * Checks the registration rules one field and value at a time.
 */
import { expect, test } from 'vitest';
import { registrationRules } from './registration.ts';

// The refused passwords break one condition each: 'secret12' has no capital, 'SECRET12' no small
// letter, 'Secretly' no digit, and 'Secr12' has all three kinds but only six characters.
test.each([
  ['firstName', 'A', true],
  ['firstName', '', false],
  ['username', '', false],
  ['companyName', '', true],
  ['email', 'ada.lovelace@acme.co', true],
  ['email', '"ada l."@acme.example', true],
  ['email', '"ada"@acme.example,"eve"@acme.example', false],
  ['email', 'ada..lovelace@acme.example', false],
  ['email', 'ada l@acme.example', false],
  ['email', 'ada@acme', false],
  ['email', 'ada@acme.x', false],
  ['password', 'Secret12', true],
  ['password', 'secret12', false],
  ['password', 'SECRET12', false],
  ['password', 'Secretly', false],
  ['password', 'Secr12', false],
] as const)('%s %j is fit for a registration: %s', (field, value, isFit) => {
  expect(registrationRules[field](value)).toBe(isFit);
});
