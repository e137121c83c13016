import type { menu as keys } from '#core/i18n/en/hosts/menu.ts';

export const menu: Record<keyof typeof keys, string> = {
  gameleader_group_missing_caption: 'Dit spel is hier niet',
  gameleader_group_missing_text: 'Misschien is het afgelopen, of begeleiden andere spelleiders het.',
  gameleader_groupselection_caption: 'Jouw spellen',
  gameleader_groupselection_empty: 'Geen spellen in deze periode',
  gameleader_groupselection_period: 'Periode',
  gameleader_groupselection_period_month: 'Eén maand',
  gameleader_groupselection_period_today_tomorrow: 'Vandaag en morgen',
  gameleader_groupselection_period_week: 'Eén week',
  gameleader_groupselection_period_year: 'Eén jaar',
  gameleader_groupselection_showmore: 'Meer tonen',
  gameleader_logout_confirm_text:
    'Het spel gaat zonder jou verder. Om terug te komen heb je je code of je account nodig.',
  gameleader_menu_caption: 'Spelleider',
  gameleader_menu_checks_linktext: 'Controles',
  gameleader_menu_groupselection_linktext: 'Alle spellen',
  gameleader_menu_info_linktext: 'Info',
  gameleader_menu_livelog_linktext: 'Livelog',
  gameleader_menu_logout_linktext: 'Uitloggen',
  gameleader_menu_map_linktext: 'Kaart',
  gameleader_menu_messages_linktext: 'Berichten',
  gameleader_menu_more_linktext: 'Meer',
  gameleader_menu_scores_linktext: 'Scores',
  gameleader_menu_settings_linktext: 'Instellingen',
  gameleader_menu_stats_linktext: 'Statistieken',
  gameleader_menu_triggers_linktext: 'Triggers',
};
