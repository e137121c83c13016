import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;
const spot = { lat: 52, lng: 5 };
const name = { en: 'Pier' };
const noLocation = 'No Location found for given ID';

/** Refused by operations on one Location or group: everybody but admins, and the admins of other customers. */
const ofCustomer = (args: readonly unknown[], refusal: string, missing = noLocation) => ({
  args,
  refused: { ...to(allBut(...admins), 403, `${refusal} - Unauthorized`), ...to(['strangeAdmin'], 404, missing) },
});

export default {
  addGame: {
    args: [{ gameTypeId: 'typeA', gameName: name }],
    refused: {
      ...to(allBut(...admins), 403, 'addGame - Unauthorized'),
      ...to(['strangeAdmin'], 404, 'No application found for given ID'),
    },
  },
  updateGame: ofCustomer(['locationA', { gameName: name }], 'updateGame'),
  updateGameApiSettings: ofCustomer(['locationA', {}], 'updateGame'),
  addEventLatLng: [
    ofCustomer(['locationA', 'triggerA', spot], 'addEventLatLng'),
    ofCustomer(['groupA', 'triggerA', spot, true], 'addEventLatLng', 'No group found for given ID'),
  ],
  removeEventLatLng: ofCustomer(['locationA', 'triggerA'], 'removeEventLatLng'),
  hideEvent: ofCustomer(['locationA', 'triggerA', true], 'hideEvent'),
  setEventRadius: ofCustomer(['locationA', 'triggerA', 20], 'setEventRadius'),
  updateGameCenterLatLng: ofCustomer(['locationA', spot], 'addEventLatLng'),
  updateGameEventNameDescription: [
    ofCustomer(['locationA', 'triggerA', name, name], 'updateGame'),
    ofCustomer(['groupA', 'triggerA', name, name, true], 'updateGame', 'No Group found for given ID'),
  ],
  gameCount: { args: [], refused: to(allBut(...admins), 403, 'gameCount - Unauthorized') },
} satisfies Refusals;
