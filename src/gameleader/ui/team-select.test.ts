import { expect, test } from 'vitest';
import { teamOptions } from './team-select.tsx';

const teams = [
  { _id: 'a', teamName: 'Foxes' },
  { _id: 'b', teamName: 'Foxes' },
];

test.each([
  [{}, ['a Foxes', 'b Foxes', 'all All teams']],
  [{ hideAllOption: true }, ['a Foxes', 'b Foxes']],
  [{ firstNull: true }, ['none No team', 'a Foxes', 'b Foxes', 'all All teams']],
  [{ firstNull: true, hideAllOption: true }, ['none All teams', 'a Foxes', 'b Foxes']],
])('with %j the choices are %j', (flags, choices) => {
  expect(teamOptions({ teams, ...flags }).map(({ value, label }) => `${value} ${label}`)).toEqual(choices);
});
