import type { LucideIcon } from 'lucide-react';
import ChartColumn from 'lucide-react/icons/chart-column';
import ChartPie from 'lucide-react/icons/chart-pie';
import Info from 'lucide-react/icons/info';
import ListChecks from 'lucide-react/icons/list-checks';
import MapIcon from 'lucide-react/icons/map';
import MessageCircle from 'lucide-react/icons/message-circle';
import ScrollText from 'lucide-react/icons/scroll-text';
import Settings from 'lucide-react/icons/settings';
import Zap from 'lucide-react/icons/zap';
import type { TextKey } from '#core/i18n/keys.ts';
import type { RouteName } from '#core/routes.ts';
import type { Console } from '../console.ts';

/** The routes that need nothing but the group. */
type GroupPage = Extract<
  RouteName,
  | 'gameleaderDashboard'
  | 'gameleaderChecks'
  | 'gameleaderEventsOverview'
  | 'gameleaderMessagesOverview'
  | 'gameleaderScoresOverview'
  | 'gameleaderStatsOverview'
  | 'gameleaderLiveLog'
  | 'gameleaderInfoOverview'
  | 'gameleaderSettingsOverview'
>;

export interface ConsolePage {
  route: GroupPage;
  caption: TextKey;
  sign: LucideIcon;
  /** The number of answers or messages that wait there. */
  count?(console: Console): number;
  /** The page shows no title: its name stands in the menu alone. */
  untitled?: true;
}

/** The pages of a group, the ones that are needed all the time first. */
export const consolePages: readonly ConsolePage[] = [
  { route: 'gameleaderDashboard', caption: 'gameleader_menu_map_linktext', sign: MapIcon },
  {
    route: 'gameleaderChecks',
    caption: 'gameleader_menu_checks_linktext',
    sign: ListChecks,
    count: console => console.openValidations.length,
  },
  { route: 'gameleaderEventsOverview', caption: 'gameleader_menu_triggers_linktext', sign: Zap },
  {
    route: 'gameleaderMessagesOverview',
    caption: 'gameleader_menu_messages_linktext',
    sign: MessageCircle,
    count: console => console.unreadMessages,
  },
  { route: 'gameleaderScoresOverview', caption: 'gameleader_menu_scores_linktext', sign: ChartColumn },
  { route: 'gameleaderStatsOverview', caption: 'gameleader_menu_stats_linktext', sign: ChartPie },
  { route: 'gameleaderLiveLog', caption: 'gameleader_menu_livelog_linktext', sign: ScrollText, untitled: true },
  { route: 'gameleaderInfoOverview', caption: 'gameleader_menu_info_linktext', sign: Info },
  { route: 'gameleaderSettingsOverview', caption: 'gameleader_menu_settings_linktext', sign: Settings },
];
