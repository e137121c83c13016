/*
 * Lists the pages that a player can open from the map and renders a button for each. `itemsOf`
 * picks the entries by the state of the group and team and adds their counts; `PlayMenu` gives
 * them the look of the theme's menu style and leads to their pages. The list is built anew during
 * the observed render, so nothing has to keep it up to date.
 */
import './play-menu.css';
import { observer } from 'mobx-react-lite';
import { applyBorder, inColours } from '#core/colour-classes.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { RouteName } from '#core/routes.ts';
import { MessageCount } from '#model/play/messages.ts';
import { Icon, type IconName } from '#ui/icon.tsx';
import { goTo } from '#ui/navigation.ts';
import type { OlderTheme } from '../game-theme.ts';
import { inboxNames } from '../play/inbox-names.ts';
import { buttonTriggers, hasCodesToScan, openInboxItems, seesRanking } from '../play/open-things.ts';
import { type Play, usePlay } from '../play/play.ts';

/**
 * Taken from the route names, so a page that is renamed there fails to compile here.
 * `play.triggers` is named by itself because it lacks the ending that the pattern asks for.
 */
type PlayPage = Extract<RouteName, `play.${string}_new` | 'play.triggers'>;

interface Item {
  icon: IconName;
  label: string;
  /**
   * The page of a single assignment fits the pattern but is excluded: the buttons pass just the
   * group's `_id`, and that page is opened with an `_eventId` too.
   */
  page: Exclude<PlayPage, 'play.assignments_new.item_new'>;
  /** How many assignments, messages or triggers wait there. */
  count?: number;
}

/** The pages of the menu, as far as this game has a use for them. */
function itemsOf({ group, team }: Play): Item[] {
  const triggers = buttonTriggers(team);
  const names = inboxNames(group);
  // A page without use leaves `false` in its place, and the order of the others stays. Triggers
  // are listed if there are any, but counted if active: three triggers with one active give a 1,
  // and with none active the entry stays without a badge.
  const items: (Item | false)[] = [
    {
      icon: 'chat',
      label: names.chat,
      page: 'play.inbox_new',
      count: MessageCount.live.findOne(team._id)?.count,
    },
    {
      icon: 'list',
      label: names.assignments,
      page: 'play.assignments_new',
      count: openInboxItems(team),
    },
    seesRanking(team, group) && { icon: 'medal', label: fixed.ranking, page: 'play.ranking_new' },
    triggers.length > 0 && {
      icon: 'bolt',
      label: fixed.triggers,
      page: 'play.triggers',
      count: triggers.filter(({ genericProperties }) => genericProperties.eventActive).length,
    },
    hasCodesToScan(team) && {
      icon: 'scan',
      label: i18n.__('new_player_camera_selector_qr'),
      page: 'play.qr_scanner_new',
    },
    !group.game.genericProperties.gameTypeHideCamera && {
      icon: 'camera',
      label: i18n.__('player_camera'),
      page: 'play.camera_select_new',
    },
  ];
  return items.filter(item => item !== false);
}

/** The ways from the map: round buttons in its corner, or a bar below it. */
export const PlayMenu = observer(({ theme }: { theme: OlderTheme }) => {
  const play = usePlay();
  const isBar = theme.menuStyle === '2';
  const colours = inColours(theme, 'buttonPrimary', 'textButtonPrimary');
  // A missing count is treated as 0, which gives no badge and a plain label. A count of 3 is also
  // put in the label, as in "Chat (3)", since `aria-label` replaces the button's content for
  // screen readers.
  return (
    <nav className={isBar ? `menuBar ${colours}` : 'cornerMenu'}>
      {itemsOf(play).map(({ icon, label, page, count = 0 }) => (
        <button
          key={page}
          type="button"
          className={isBar ? `horizontalMenuItem ${applyBorder(theme.background)}` : `roundItem ${colours}`}
          aria-label={count ? `${label} (${count})` : label}
          onClick={() => goTo(page, { _id: play.group._id })}
        >
          <Icon name={icon} size={26} />
          {count > 0 && <span className={`count ${inColours(theme, 'labelBackground', 'textLabel')}`}>{count}</span>}
        </button>
      ))}
    </nav>
  );
});
