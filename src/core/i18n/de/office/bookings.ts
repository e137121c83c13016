import type { bookings as keys } from '#core/i18n/en/office/bookings.ts';

export const bookings: Record<keyof typeof keys, string> = {
  admin_booking_failed_subject: 'Kein Spiel zur Buchung __booking__',
  admin_booking_failed_warning:
    'Zur Buchung __booking__ konnte keine Gruppe angelegt werden: „__reason__“. Wer gebucht hat, hat noch keinen Code. Das System versucht es weiter. Kommen die Gäste früher, legen Sie selbst eine Gruppe an und geben Sie ihnen deren Code.',
  admin_booking_outage_subject: 'Buchungen bei __domain__ kommen nicht an',
  admin_booking_outage_warning:
    'Die Buchungsplattform meldet nicht, was bei __domain__ gebucht wird. Wer jetzt bucht, bekommt keinen Code. Keine Buchung geht verloren: Das System fragt weiter, und die Spiele kommen, sobald es eine Antwort bekommt. Wenn Sie die App aus Ihrem Konto bei der Buchungsplattform entfernt haben oder es länger dauert, verbinden Sie das Konto neu: Öffnen Sie dort die App und melden Sie sich mit Ihrem Konto für das Backoffice an.',
  admin_booking_unmailed_subject: 'Keine E-Mail zur Buchung __booking__',
  admin_booking_unmailed_warning:
    'Das Spiel zur Buchung __booking__ ist bereit, aber die Buchungsplattform hat die E-Mail-Adresse des Gastes nicht genannt. Bitte schicken Sie den Code selbst: __code__',
  admin_gametype_apisettings_bokun_title: 'Bókun',
  admin_gametype_apisettings_config_created: 'Einstellungen angelegt',
  admin_gametype_apisettings_config_deleted: 'Einstellungen gelöscht',
  admin_gametype_apisettings_config_duplicated:
    'Kopiert. Wählen Sie für die Kopie einen anderen Standort, ein anderes Erlebnis oder einen anderen Tarif.',
  admin_gametype_apisettings_config_updated: 'Einstellungen gespeichert',
  admin_gametype_apisettings_create_caption: 'Neue Einstellungen',
  admin_gametype_apisettings_day_count: 'So viele Tage spielbar',
  admin_gametype_apisettings_delete_confirm: 'Buchungen dieses Tarifs legen dann keine Gruppen mehr an.',
  admin_gametype_apisettings_description:
    'Jede Buchung eines Tarifs unten legt von selbst eine Gruppe an, mit diesen Einstellungen.',
  admin_gametype_apisettings_duplicate: 'Kopie',
  admin_gametype_apisettings_eldest: 'Zuerst angelegt: Danach richten sich Buchungen dieses Tarifs',
  admin_gametype_apisettings_experience: 'Erlebnis',
  admin_gametype_apisettings_experience_missing: 'Wählen Sie ein Erlebnis und einen Tarif Ihres Buchungskontos.',
  admin_gametype_apisettings_experience_rate: 'Tarif',
  admin_gametype_apisettings_location_missing: 'Wählen Sie einen Standort.',
  admin_gametype_apisettings_mail_details: 'E-Mail an den Gast',
  admin_gametype_apisettings_mail_details_template: 'Vorlage',
  admin_gametype_apisettings_none: 'Noch keine',
  admin_gametype_apisettings_send_email: 'Wer bucht, bekommt den Code per E-Mail',
  admin_gametype_apisettings_taken:
    'Für diesen Standort und Tarif gibt es schon Einstellungen. Wählen Sie einen anderen Standort, ein anderes Erlebnis oder einen anderen Tarif.',
  admin_gametype_apisettings_title: 'Buchungsplattform',
  admin_gametype_apisettings_unused: 'Ohne Wirkung: Für diesen Tarif gibt es ältere Einstellungen',
  admin_stats_table_location: 'Standort',
};
