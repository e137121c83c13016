// Outside services on this machine, for development: stop them with Ctrl+C.
import { startBookingPlatform } from '#model/places/booking-stand-in.server.ts';
import { startMailService } from '#model/places/mail-stand-in.server.ts';

const { GAMES = 'http://localhost:3000' } = process.env;
const application = { DOMAIN: 'demo', APP_API_KEY: 'demo', APP_API_SECRET: 'demo', APP_SCOPE: 'bookings' };
const bookings = await startBookingPlatform(application, () => GAMES, 3101);
const mails = await startMailService(3102);

const settings = { ALLOW_PRIVATE_ADDRESSES: true, ...bookings.settings, ...mails.settings };
console.log(`Bookings are made at ${bookings.url}. The private part of settings.json needs:`);
console.log(JSON.stringify(settings, null, 2));
