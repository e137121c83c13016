import './console-menu.css';
import { Drawer } from '@mantine/core';
import { useMediaQuery } from '@mantine/hooks';
import type { LucideIcon } from 'lucide-react';
import Ellipsis from 'lucide-react/icons/ellipsis';
import LayoutList from 'lucide-react/icons/layout-list';
import LogOut from 'lucide-react/icons/log-out';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import { applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { currentPage, pathTo } from '#ui/navigation.ts';
import { isUnscopedGameleader } from '#ui/rights.ts';
import { UnseenText } from '#ui/unseen-text.tsx';
import type { Console } from '../console.ts';
import { type ConsolePage, consolePages } from './console-pages.ts';
import { logOut } from './log-out.ts';

interface EntryProps {
  console: Console;
  sign: LucideIcon;
  caption: string;
  count?: number;
}

const Face = observer(({ console: { theme }, sign: Sign, caption, count = 0 }: EntryProps) => (
  <>
    <span className={`console-sign ${applyText(theme.menuIcons)}`}>
      <Sign size={24} aria-hidden />
      {count > 0 && <b className={`console-count ${theme.menuBadge} white-text`}>{count}</b>}
    </span>
    <span className="console-caption">{caption}</span>
  </>
));

const isShown = ({ route }: ConsolePage): boolean =>
  currentPage().name === route || currentPage().params.backRoute === route;

const PageLink = observer(({ console, page }: { console: Console; page: ConsolePage }) => {
  const { route, caption, sign, count } = page;
  const isOpen = isShown(page);
  return (
    <a
      href={pathTo(route, { _id: console.groupId })}
      className={isOpen ? console.theme.menuHover : undefined}
      aria-current={isOpen ? 'page' : undefined}
    >
      <Face console={console} sign={sign} caption={i18n.__(caption)} count={count?.(console)} />
    </a>
  );
});

/** How many pages a phone's menu shows beside "More". */
const atHand = 4;

/** The links out of the group: to the other games, and the sign-out. */
const WaysOut = observer(({ console }: { console: Console }) => (
  <>
    {isUnscopedGameleader() && (
      <a href={pathTo('gameleaderGroupSelection')}>
        <Face console={console} sign={LayoutList} caption={i18n.__('gameleader_menu_groupselection_linktext')} />
      </a>
    )}
    <button type="button" onClick={logOut}>
      <Face console={console} sign={LogOut} caption={i18n.__('gameleader_menu_logout_linktext')} />
    </button>
  </>
));

/** On a phone the rest of the menu comes up from below. */
const More = observer(({ console, children }: { console: Console; children: ReactNode }) => {
  const [isOpen, setOpen] = useState(false);
  const { path } = currentPage();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page closes it.
  useEffect(() => void setOpen(false), [path]);
  const caption = i18n.__('gameleader_menu_more_linktext');
  const colours = inColours(console.theme, 'menuBackground', 'textMenu');
  return (
    <>
      <button
        type="button"
        className={consolePages.slice(atHand).some(isShown) ? console.theme.menuHover : undefined}
        onClick={() => setOpen(true)}
        aria-haspopup="dialog"
      >
        <Face console={console} sign={Ellipsis} caption={caption} />
      </button>
      <Drawer
        opened={isOpen}
        onClose={() => setOpen(false)}
        position="bottom"
        classNames={{ content: `console-sheet ${colours}`, header: colours }}
        title={caption}
        closeButtonProps={{ 'aria-label': i18n.__('close'), c: 'inherit', size: 'lg' }}
      >
        <nav className="console-more" aria-label={caption}>
          {children}
        </nav>
      </Drawer>
    </>
  );
});

/** Tells screen readers what the bell means: there is more to judge, or to read. */
export const ThingsWaiting = observer(({ console }: { console: Console }) => (
  <UnseenText role="status">
    {consolePages
      .map(({ caption, count }) => ({ caption, waiting: count?.(console) }))
      .filter(({ waiting }) => waiting)
      .map(({ caption, waiting }) => `${i18n.__(caption)}: ${waiting}. `)}
  </UnseenText>
));

/** The menu with all pages of the group: at the thumb on a phone, beside the page where there is room. */
export const ConsoleMenu = observer(({ console }: { console: Console }) => {
  const isWide = useMediaQuery('(min-width: 48em)', false, { getInitialValueInEffect: false });
  const links = consolePages.map(page => <PageLink key={page.route} console={console} page={page} />);
  return (
    <nav
      className={`console-menu ${inColours(console.theme, 'menuBackground', 'textMenu')}`}
      aria-label={i18n.__('gameleader_menu_caption')}
    >
      {isWide ? links : links.slice(0, atHand)}
      {isWide ? (
        <WaysOut console={console} />
      ) : (
        <More console={console}>
          {links.slice(atHand)}
          <WaysOut console={console} />
        </More>
      )}
    </nav>
  );
});
