import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;
const basket = [{ credits: 10, price: 100, amount: 1 }];
const customer = { country: 'NL' };

export default {
  getInvoiceDetails: { args: [], refused: to(allBut(...admins), 403, 'getInvoiceDetails - Unauthorized') },
  registerInvoiceDetails: {
    args: [customer],
    refused: to(allBut(...admins), 403, 'registerInvoiceDetails - Unauthorized'),
  },
  createSession: [
    { args: [basket, 'adminA'], refused: to(allBut('admin'), 403, 'createSession - Unauthorized') },
    {
      args: [[{ credits: 10, price: 1, amount: 1 }], 'adminA'],
      refused: to(['admin'], 422, 'These credits are not for sale at this price'),
    },
    { args: [basket, 'adminA'], refused: to(['admin'], 422, 'Your invoice details are not complete') },
  ],
  cancelTransaction: [
    { args: ['none'], refused: to(allBut(...admins), 403, 'cancelTransaction - Unauthorized') },
    { args: ['none'], refused: to(admins, 404, 'There is no such purchase') },
  ],
  removeTransaction: [
    { args: ['none', false], refused: to(allBut('root'), 403, 'removeTransaction - Unauthorized') },
    { args: ['none', false], refused: to(['root'], 404, 'There is no such deposit any more') },
    { args: ['none', true], refused: to(['root'], 302, 'Nothing was paid that could be given back') },
  ],
  createInvoice: [
    { args: ['none'], refused: to(allBut('root'), 403, 'createInvoice - Unauthorized') },
    { args: ['none'], refused: to(['root'], 404, 'No deposit waits for this invoice') },
  ],
  getInvoice: [
    { args: ['none', false], refused: to(allBut(...admins), 403, 'getInvoice - Unauthorized') },
    { args: ['none', false], refused: to(admins, 404, 'There is no such invoice') },
  ],
} satisfies Refusals;
