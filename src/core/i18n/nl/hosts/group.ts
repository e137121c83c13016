import type { group as keys } from '#core/i18n/en/hosts/group.ts';

export const group: Record<keyof typeof keys, string> = {
  gameleader_info_access_code: 'Toegangscode',
  gameleader_info_download: 'Teamlogins downloaden',
  gameleader_info_download_media: 'Foto’s en video’s downloaden',
  gameleader_info_game_code: 'Wachtwoord',
  gameleader_info_group_name: 'Gebruikersnaam',
  gameleader_info_in_app: 'In de app',
  gameleader_info_login: 'Zo komen spelers binnen',
  gameleader_info_mail_media: 'Mail __what__',
  gameleader_info_media: 'Foto’s en video’s',
  gameleader_info_teams: 'Teams',
  gameleader_send_score_most_today:
    'Deze groep heeft vandaag zoveel e-mails verstuurd als mogelijk is. Probeer het morgen opnieuw.',
  gameleader_send_score_warning_caption: 'Wie krijgt een e-mail met __what__?',
  gameleader_settings_batch_team_access_code: 'Teamcode',
  gameleader_settings_batch_team_amount: 'Aantal teams',
  gameleader_settings_batch_team_amount_error: 'Je kunt 30 teams tegelijk maken.',
  gameleader_settings_batch_team_create: 'Teams maken',
  gameleader_settings_batch_team_create_disabled:
    'Sluit de groep eerst voor nieuwe teams. Daarna kun je hier teams maken.',
  gameleader_settings_batch_team_create_warning:
    'De teams krijgen nummers: Vos1, Vos2 enzovoort. Je kunt ze niet meer weghalen.',
  gameleader_settings_batch_team_creation: 'Meerdere teams maken',
  gameleader_settings_batch_team_error: 'Niet alle teams zijn gemaakt',
  gameleader_settings_batch_team_error_account:
    'Met jouw account kun je hier geen teams maken. Log in met de code voor de spelleider van deze groep: vraag die aan wie de groep heeft gemaakt.',
  gameleader_settings_batch_team_error_full:
    'Dat zijn meer teams dan gepland voor deze groep. Wie de groep heeft gemaakt, kan er meer inplannen.',
  gameleader_settings_batch_team_error_taken: 'Een van de namen bestaat al.',
  gameleader_settings_batch_team_error_text: 'Kijk na wat je hebt ingevuld en probeer het opnieuw.',
  gameleader_settings_batch_team_pincode: 'Pincode',
  gameleader_settings_batch_team_pincode_error: 'Een pincode heeft 4 cijfers.',
  gameleader_settings_batch_team_prefix: 'Teamnaam',
  gameleader_settings_batch_team_processing: 'De teams worden gemaakt…',
  gameleader_settings_batch_team_quick_access: 'Geef elk team een code om binnen te komen',
  gameleader_settings_batch_team_size: 'Spelers per team',
  gameleader_settings_batch_team_success: 'De teams staan klaar',
  gameleader_settings_batch_team_success_text: 'Download de teamlogins om de pincodes uit te delen.',
  gameleader_settings_group_locked: 'Spelers kunnen geen teams maken',
  gameleader_settings_group_unlocked: 'Spelers kunnen teams maken',
  gameleader_settings_is_required: 'is nodig',
  gameleader_settings_lock_team_creation: 'Sluiten voor nieuwe teams',
  gameleader_settings_unlock_team_creation: 'Openen voor nieuwe teams',
  teamcreate_fields_email_helptext: 'naam@example.com',
};
