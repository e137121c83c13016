import { i18n } from '#core/i18n/i18n.ts';
import { dateTag, languageOf } from '#core/i18n/text-languages.ts';
import { translatePrioritized } from '#core/languages.ts';
import { routes } from '#core/routes.ts';
import { inPartition, lock, transaction } from '#platform/server/binding.ts';
import { route } from '#platform/server/http.ts';
import { job } from '#platform/server/jobs.ts';
import { underLease } from '#platform/server/leases.ts';
import { log } from '#platform/server/log.ts';
import { sendMail } from '#platform/server/mail.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { isAddressList } from '../content/end-of-game-email.ts';
import { sendByTemplate } from '../mails/mail-service.server.ts';
import { button, MailTemplates, ownAddress, paragraph } from '../mails/mail-templates.server.ts';
import { dayOf, daySeconds, today, writeGameDay } from '../places/game-day.ts';
import { createGroup } from '../places/group-creation.server.ts';
import { lockGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { Games } from '../places/locations.ts';
import { archiveGroup } from '../played/archiving.server.ts';
import {
  type BokunBooking,
  BokunBookings,
  type GameSetting,
  GameSettings,
  type Integration,
  Integrations,
} from './booking.ts';
import { within } from './booking-operations.ts';
import { applicationAt, fetchBooking, noticedBooking, type PlatformBooking } from './booking-platform.server.ts';

/** Bookings of the platform become groups, by the settings that their customer stored. */

// The notice only names the booking. The platform itself is asked what was booked, so a notice that comes again, late or
// for a change does no harm.
route('POST', '/bookings/:domain', async ({ params: { domain = '' }, headers }) => {
  const application = applicationAt(domain);
  refuseUnless(!!application, 404, 'There is no such customer');
  const bookingId = noticedBooking(headers, application);
  refuseUnless(!!bookingId, 403, 'The booking platform sent no such notice');
  await takeIn.schedule(`booking ${domain} ${bookingId}`, new Date(serverNow()), { domain, bookingId });
  return { type: 'text/plain', body: 'Thank you' };
});

const takeIn = job<{ domain: string; bookingId: string }>(
  'booking',
  // The booking may change again while the platform answers: the newest answer has to be the last one to count.
  ({ domain, bookingId }) => underLease(`booking ${domain} ${bookingId}`, () => ask(domain, bookingId)),
  // The last try comes after two days.
  { outside: 'booking platform', attempts: 55 },
);

async function ask(domain: string, bookingId: string): Promise<void> {
  const connection = await Integrations.findOne(
    { 'bokun.domain': domain, 'bokun.access_token': { not: null } },
    { sort: { started: -1 } },
  );
  if (!connection) throw new Error(`Nobody has connected ${domain}`);
  const booking = await fetchBooking(connection.bokun, bookingId);
  if (booking?.status === 'CONFIRMED') await receive(connection, booking);
  if (booking?.status === 'CANCELLED') await withdraw({ domain, bookingId });
}

async function receive({ userId, bokun: { domain } }: Integration, booking: PlatformBooking): Promise<void> {
  const customer = await Users.findOne(userId);
  if (!customer) return;
  const place = { domain, bookingId: booking.id };
  await inPartition(customer.group ?? '', () =>
    transaction(async () => {
      await lock(`booking ${domain} ${booking.id}`);
      const known = await BokunBookings.findOne(place);
      if (known?.groupId) return follow(known.groupId, known, booking);
      const setting = await GameSettings.findOne({
        ...within(customer),
        experienceId: booking.experience.id,
        experienceRateId: booking.rate.id,
        isDuplicate: { not: true },
      });
      // The customer may sell much else at the platform.
      const groupId = setting && (await makeGroup(customer, setting, booking));
      // Contact data isn't kept once the mail is on its way.
      const { customer: contact, ...kept } = booking;
      await BokunBookings.remove(place);
      await BokunBookings.insert({
        ...place,
        received: new Date(serverNow()),
        ...(groupId && { groupId }),
        booking: kept,
      });
      log('A booking came in', { ...place, groupId });
    }),
  );
}

/** The group of a changed booking, unless its first team has begun. */
const toCome = (groupId: string) => ({ _id: groupId, activated: { not: true }, archived: { not: true } }) as const;

/** A value of the group after that of its booking changed. The office may have changed it, too: what is booked now fits. */
const followed = (own: number, before: number, now: number) => Math.max(now, own + now - before);

/** Takes a group to its new day, with as many players as come now. */
async function follow(groupId: string, known: BokunBooking, { customer, ...now }: PlatformBooking): Promise<void> {
  const { date = null, totalParticipants = now.totalParticipants } = known.booking as Partial<typeof now>;
  if (date === (now.date ?? null) && totalParticipants === now.totalParticipants) return;
  await lockGroup(groupId);
  await Groups.updateMany(toCome(groupId), group => {
    if (now.date) {
      const [before, day] = [dayOf(new Date(date ?? known.received)), dayOf(new Date(now.date))];
      group.groupGameDate = Math.max(today(), followed(group.groupGameDate, before, day));
    }
    if (group.groupPlayerCount && now.totalParticipants) {
      group.groupPlayerCount = followed(group.groupPlayerCount, totalParticipants, now.totalParticipants);
    }
  });
  await BokunBookings.update(known._id, stored => {
    stored.booking = now;
  });
}

/** Whoever got their money back doesn't play for it. */
async function withdraw(place: { domain: string; bookingId: string }): Promise<void> {
  const { groupId = '' } = (await BokunBookings.findOne(place)) ?? {};
  // From now on no team can begin, however long the storage takes.
  const isClosed = await transaction(async () => {
    await lockGroup(groupId);
    return Groups.updateMany(toCome(groupId), group => {
      group.locked = true;
    });
  });
  if (!isClosed) return;
  const { status, message } = await archiveGroup(groupId, { mails: false });
  if (status === 502) throw new Error(message);
  // Should they book it again after all, another group is made.
  await BokunBookings.update(place, booking => {
    delete booking.groupId;
  });
  log('A booking was cancelled', { ...place, groupId });
}

async function makeGroup(customer: User, setting: GameSetting, booking: PlatformBooking): Promise<string> {
  const {
    groupNamePrefix = '',
    groupDayCount = 0,
    groupTeamCount,
    groupGameName: gameName,
    groupGameDescription: gameDescription,
    groupLanguages = [],
    groupSendEmail,
    groupMailTemplate,
    groupGameLinks,
    ...settings
  } = setting.gameSettings ?? {};
  const { gameLanguages = [] } = (await Games.findOne(setting.gameId)) ?? {};
  const languages = gameLanguages.filter(language => groupLanguages.includes(language));
  const calledOff = await Groups.count({ bokunBookingId: booking.id });
  const code = booking.confirmationCode + (calledOff ? `-${calledOff + 1}` : '');
  const bookedDay = Math.max(today(), dayOf(new Date(booking.date ?? serverNow())));
  const groupId = await createGroup(customer, {
    ...settings,
    gameId: setting.gameId,
    gameName,
    gameDescription,
    groupName: groupNamePrefix.slice(0, 50 - code.length) + code,
    groupGameDate: writeGameDay(bookedDay + groupDayCount * daySeconds),
    groupLanguages: languages.length ? languages : gameLanguages,
    ...(groupTeamCount ? { groupTeamCount } : { groupPlayerCount: booking.totalParticipants }),
    bokunBookingId: booking.id,
    source: 'bokun',
  });
  const group = groupSendEmail && (await Groups.findOne(groupId));
  if (group) await mailCode(group, booking, groupMailTemplate?.templateId);
  return groupId;
}

/** Mails the person who booked how to open the game. */
async function mailCode(
  group: Group,
  { customer }: PlatformBooking,
  templates: Record<string, string | number> = {},
): Promise<void> {
  const to = customer?.email ?? '';
  if (!isAddressList(to)) return;
  const { groupLanguages, groupAccessCode: accessCode, groupName, groupGameDate, game } = group;
  const language =
    groupLanguages.find(one => one === languageOf(customer?.language ?? '')) ?? groupLanguages[0] ?? 'en';
  const gameName = game.gameName[language] || translatePrioritized(game.gameName);
  const gameDate = writeGameDay(groupGameDate);
  const link = `${ownAddress()}${routes.login}?${new URLSearchParams({ qac: accessCode, lang: language })}`;

  const subject = i18n.__('booking_mail_subject', { game: gameName }, language);
  const lastDay = new Date(groupGameDate * 1000).toLocaleDateString(dateTag(language), { dateStyle: 'long' });
  const text = i18n.__('booking_mail_text', { date: lastDay }, language);
  const code = i18n.__('booking_mail_code', { code: accessCode }, language);
  const content = paragraph(text) + button(i18n.__('booking_mail_button', {}, language), link) + paragraph(code);
  const own = {
    subject,
    text: [text, link, code].join('\n\n'),
    html: MailTemplates.defaultEmail({ subject: escapeHtml(subject), header: escapeHtml(gameName), content, language }),
  };
  const templateId = templates[language];
  if (!templateId || templateId === 'none') return sendMail({ ...own, to });
  return sendByTemplate({ to, templateId, model: { gameName, groupName, accessCode, gameDate, link }, otherwise: own });
}
