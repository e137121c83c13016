import { type Refusals, to } from '../testing/refusals.ts';

export default {
  changePassword: { args: ['old password', 'new password'], refused: to(['nobody'], 403, 'Nobody is signed in') },
  requestPasswordReset: {
    args: ['stranger@nowhere.example'],
    refused: to(['nobody'], 404, 'There is no account with this e-mail address'),
  },
} satisfies Refusals;
