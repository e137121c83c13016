import type { bookings as keys } from '#core/i18n/en/office/bookings.ts';

export const bookings: Record<keyof typeof keys, string> = {
  admin_booking_failed_subject: 'Geen spel bij boeking __booking__',
  admin_booking_failed_warning:
    'Bij de boeking __booking__ kon geen groep worden gemaakt: ‘__reason__’. Wie geboekt heeft, heeft nog geen code. Het systeem blijft het proberen. Komen de gasten eerder, maak dan zelf een groep en geef ze de code.',
  admin_booking_outage_subject: 'Boekingen bij __domain__ komen niet aan',
  admin_booking_outage_warning:
    'Het boekingsplatform geeft niet door wat er bij __domain__ wordt geboekt. Wie nu boekt, krijgt geen code. Er gaat geen boeking verloren: het systeem blijft vragen, en de spellen komen zodra het antwoord krijgt. Heb je de app uit je account bij het boekingsplatform verwijderd, of duurt het lang, koppel het account dan opnieuw: open daar de app en log in met je account voor de backoffice.',
  admin_booking_unmailed_subject: 'Geen e-mail bij boeking __booking__',
  admin_booking_unmailed_warning:
    'Het spel bij de boeking __booking__ staat klaar, maar het boekingsplatform heeft het e-mailadres van de gast niet doorgegeven. Stuur de code zelf: __code__',
  admin_gametype_apisettings_bokun_title: 'Bókun',
  admin_gametype_apisettings_config_created: 'Instellingen aangemaakt',
  admin_gametype_apisettings_config_deleted: 'Instellingen verwijderd',
  admin_gametype_apisettings_config_duplicated:
    'Gekopieerd. Kies voor de kopie een andere locatie, ervaring of tarief.',
  admin_gametype_apisettings_config_updated: 'Instellingen opgeslagen',
  admin_gametype_apisettings_create_caption: 'Nieuwe instellingen',
  admin_gametype_apisettings_day_count: 'Dagen dat het te spelen is',
  admin_gametype_apisettings_delete_confirm: 'Boekingen van dit tarief maken dan geen groepen meer.',
  admin_gametype_apisettings_description:
    'Elke boeking van een tarief hieronder maakt vanzelf een groep, met deze instellingen.',
  admin_gametype_apisettings_duplicate: 'Kopie',
  admin_gametype_apisettings_eldest: 'Als eerste gemaakt: boekingen van dit tarief volgen deze instellingen',
  admin_gametype_apisettings_experience: 'Ervaring',
  admin_gametype_apisettings_experience_missing: 'Kies een ervaring en een tarief van je boekingsaccount.',
  admin_gametype_apisettings_experience_rate: 'Tarief',
  admin_gametype_apisettings_location_missing: 'Kies een locatie.',
  admin_gametype_apisettings_mail_details: 'E-mail aan de gast',
  admin_gametype_apisettings_mail_details_template: 'Sjabloon',
  admin_gametype_apisettings_none: 'Nog geen',
  admin_gametype_apisettings_send_email: 'Wie boekt, krijgt de code per e-mail',
  admin_gametype_apisettings_taken:
    'Voor deze locatie en dit tarief zijn er al instellingen. Kies een andere locatie, ervaring of een ander tarief.',
  admin_gametype_apisettings_title: 'Boekingsplatform',
  admin_gametype_apisettings_unused: 'Niet in gebruik: er zijn oudere instellingen voor dit tarief',
  admin_stats_table_location: 'Locatie',
};
