// Outside services on this machine, for development: stop them with Ctrl+C.

import { startBookingPlatform } from '#model/booking/booking-stand-in.server.ts';
import { centre } from '#model/example/example-game.ts';
import { startMailService } from '#model/mails/mail-stand-in.server.ts';
import { startPaymentProvider } from '#model/office/payment-stand-in.server.ts';
import { startMapService } from '#ui/map/map-stand-in.server.ts';

const { GAMES = 'http://localhost:3000' } = process.env;
const application = {
  DOMAIN: 'demo',
  APP_API_KEY: 'demo',
  APP_API_SECRET: 'demo',
  APP_SCOPE: 'BOOKINGS_READ,PRODUCTS_READ,CUSTOMERS_READ,CUSTOMERS_CONTACT_READ,LEGACY_API',
};
/**
 * The services start one after another, and a start that rejects ends the script before any
 * settings are printed.
 */
const bookings = await startBookingPlatform(application, () => GAMES, 3101);
const mails = await startMailService(3102);
const payments = await startPaymentProvider(() => GAMES, 3103);
const maps = await startMapService(centre, 3104);

/**
 * Where keys collide the later one wins: in the public part the literals below the spread, in the
 * private part payments over mails over bookings.
 */
const settings = {
  public: {
    ...maps.settings,
    invoicing: 'credits',
    seller: { name: 'Games', address: ['Street 1'], country: 'NL', taxId: 'NL123456782B12', vatPercent: 21 },
  },
  private: { ALLOW_PRIVATE_ADDRESSES: true, ...bookings.settings, ...mails.settings, ...payments.settings },
};
console.log(`Bookings are made at ${bookings.url}. settings.json needs:`);
console.log(JSON.stringify(settings, null, 2));
