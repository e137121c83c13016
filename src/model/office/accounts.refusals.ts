/*
 * Tells which logins are turned away from the operations on accounts, and with which code and
 * reason, when the given arguments are sent. Each `to` ties a list of logins to one answer, and
 * such lists are spread together where logins fail for different reasons. An operation tried with
 * several sets of arguments has an array of cases.
 */
import { allBut, type Refusals, to } from '../testing/refusals.ts';

/**
 * An admin of another customer passes the role check as well, so it is left out here;
 * removeUserAccount adds it again with a 404, because there the account is out of its reach.
 */
const notAdmins = (name: string) =>
  to(allBut('root', 'admin', 'colleague', 'strangeAdmin'), 403, `${name} - Unauthorized`);
const notStaff = (name: string) => to(allBut('root'), 403, `${name} - Unauthorized`);
const notSignedIn = to(['nobody'], 403, 'Nobody is signed in');
const ofGroups = ['player', 'neighbour', 'host', 'strangePlayer'] as const;
/**
 * Two checks in a row: a call without a login has no account to change, and a login shared by a
 * group would change it for everybody.
 */
const notOwners = { ...notSignedIn, ...to(ofGroups, 403, 'Unauthorized - this login belongs to a whole group') };

export default {
  changePassword: { args: ['old password', 'New password 1'], refused: notOwners },
  lookAtAddressLink: { args: ['madeUp'], refused: to(['nobody', 'admin'], 403, 'Token expired') },
  proveAddress: { args: ['madeUp'], refused: to(['nobody', 'admin'], 403, 'Token expired') },
  requestPasswordReset: {
    args: ['stranger@nowhere.example'],
    refused: to(['nobody'], 404, 'There is no account with this e-mail address'),
  },
  registerUser: {
    args: [{ email: 'ada@acme.example', password: 'weak', firstName: 'Ada', lastName: 'L.', username: 'ada' }],
    refused: to(['nobody', 'admin'], 302, 'Some fields are missing or not valid'),
  },
  createUserAccount: {
    args: [{ username: 'ada', email: 'ada@acme.example', password: 'Secret12' }],
    refused: notAdmins('createUserAccount'),
  },
  removeUserAccount: [
    {
      args: ['leaderA'],
      refused: { ...notAdmins('removeUserAccount'), ...to(['strangeAdmin'], 404, 'No user found for given ID') },
    },
    { args: ['adminA'], refused: to(['admin'], 403, 'removeUserAccount - Unauthorized') },
    { args: ['playerA'], refused: to(['root', 'admin'], 404, 'No user found for given ID') },
  ],
  toggleUserRole: { args: ['leaderA', 'admin'], refused: notStaff('toggleUserRole') },
  toggleUserCredits: { args: ['adminA'], refused: notStaff('toggleUserCredits') },
  setHostCreatedBy: { args: ['leaderA', 'colleagueA'], refused: notStaff('setHostCreatedBy') },
  setAdminLanguage: [
    { args: ['adminA', 'nl'], refused: to(allBut('root', 'admin'), 403, 'setAdminLanguage - Unauthorized') },
    { args: ['hostA', 'nl'], refused: to(['host'], 403, 'setAdminLanguage - Unauthorized') },
  ],
  passwordUpdated: { args: [], refused: notSignedIn },
  checkAccountStatus: { args: [], refused: notSignedIn },
  verifyUserEmail: { args: ['thief@nowhere.example'], refused: notOwners },
} satisfies Refusals;
