import type { menu as keys } from '#core/i18n/en/hosts/menu.ts';

export const menu: Record<keyof typeof keys, string> = {
  gameleader_group_missing_caption: 'Dieses Spiel ist nicht hier',
  gameleader_group_missing_text: 'Vielleicht ist es vorbei, oder andere Spielleiter betreuen es.',
  gameleader_groupselection_caption: 'Deine Spiele',
  gameleader_groupselection_empty: 'Keine Spiele in diesem Zeitraum',
  gameleader_groupselection_period: 'Zeitraum',
  gameleader_groupselection_period_month: 'Ein Monat',
  gameleader_groupselection_period_today_tomorrow: 'Heute und morgen',
  gameleader_groupselection_period_week: 'Eine Woche',
  gameleader_groupselection_period_year: 'Ein Jahr',
  gameleader_groupselection_showmore: 'Mehr anzeigen',
  gameleader_logout_confirm_text:
    'Das Spiel läuft ohne dich weiter. Um zurückzukommen, brauchst du deinen Code oder dein Konto.',
  gameleader_menu_caption: 'Spielleitung',
  gameleader_menu_checks_linktext: 'Prüfen',
  gameleader_menu_groupselection_linktext: 'Alle Spiele',
  gameleader_menu_info_linktext: 'Info',
  gameleader_menu_livelog_linktext: 'Live-Log',
  gameleader_menu_logout_linktext: 'Abmelden',
  gameleader_menu_map_linktext: 'Karte',
  gameleader_menu_messages_linktext: 'Chat',
  gameleader_menu_more_linktext: 'Mehr',
  gameleader_menu_scores_linktext: 'Punkte',
  gameleader_menu_settings_linktext: 'Einstellungen',
  gameleader_menu_stats_linktext: 'Statistik',
  gameleader_menu_triggers_linktext: 'Trigger',
};
