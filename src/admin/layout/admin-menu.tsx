/*
 * Draws the bar at the head of the back office and, in SideMenu, a drawer with the same lists for
 * narrow screens. Both forms are in the tree at once, told apart by the classes "wide" and
 * "narrow", while the logo, the credits and the news stand outside either. Whether the drawer is
 * open is local to SideMenu. The other parts take what they show from settings, the page's user
 * and client state, and as observers they draw again when observable values they read change.
 */
import './admin-menu.css';
import { Burger, Drawer, Indicator } from '@mantine/core';
import Coins from 'lucide-react/icons/coins';
import MapPin from 'lucide-react/icons/map-pin';
import Megaphone from 'lucide-react/icons/megaphone';
import User from 'lucide-react/icons/user';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { belowBar } from '#admin/ui/beside-bars.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { currentPage, pathTo } from '#ui/navigation.ts';
import { isRoot } from '#ui/rights.ts';
import { hasUnseenNotes, updateSeen } from '../updates/update-seen.ts';
import { DropDown } from './drop-down.tsx';
import { GameTypeList } from './game-type-list.tsx';
import { OwnLink, OwnLinks } from './own-links.tsx';
import { PartitionSwitch } from './partition-switch.tsx';
import { ThemeList } from './theme-list.tsx';

const Logo = observer(() => {
  // The app setting alone picks the picture. The picture is the link's whole content, so its alt
  // text has to name the target, here the home page.
  const isLumbrio = publicSettings().app === 'trovel-lumbrio';
  return (
    <a className="office-logo" href={pathTo('adminMain')}>
      <img
        src={isLumbrio ? '/images/logo-lumbrio-inverted.svg' : '/images/logo-trovel-inverted.png'}
        alt={i18n.__('admin_nav_home')}
      />
    </a>
  );
});

const Credits = observer(() => {
  const { user } = pageClient();
  // Credits show only where invoicing runs on them, and then for a user who pays with them or for
  // root. Root may have no balance at all, which is why the number below falls back to 0.
  if (publicSettings().invoicing !== 'credits' || !(user?.useCredits || isRoot())) return null;
  return (
    <a className="office-bar-item" href={pathTo('adminCredits')} title={i18n.__('admin_nav_credits')}>
      <Coins size={18} aria-label={i18n.__('admin_nav_credits')} />
      {user?.credits ?? 0}
    </a>
  );
});

const News = observer(() => {
  // The state is read while rendering, so the dot on the sign follows updateSeen without a reload.
  // The build goes along so that the notes are judged against the one that is running.
  const isUnseen = hasUnseenNotes(clientState.get(updateSeen), publicSettings().build);
  return (
    <a className="office-bar-item" href={pathTo('adminUpdates')} title={i18n.__('admin_nav_updates')}>
      <Indicator color="yellow.5" size={9} disabled={!isUnseen}>
        <Megaphone size={18} role="img" aria-label={i18n.__('admin_nav_updates')} />
      </Indicator>
    </a>
  );
});

/** The menus as one list, for screens too narrow for a bar. */
const SideMenu = observer(() => {
  const [isOpen, setOpen] = useState(false);
  // The path is read while rendering so that a change of page renders this again and sets off the
  // effect below. Without it the drawer could stay open over the page just reached. The effect
  // also runs on mounting, where it sets false to false and changes nothing.
  const { path } = currentPage();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page closes it.
  useEffect(() => void setOpen(false), [path]);
  // The burger toggles, while the drawer can only ask to be closed. The home link is handed to
  // OwnLinks as a child and so comes before the account links; the wide bar has its own home link
  // and passes none.
  return (
    <>
      <Burger
        className="narrow"
        color="white"
        size="sm"
        opened={isOpen}
        onClick={() => setOpen(!isOpen)}
        aria-label={i18n.__('admin_nav_menu')}
      />
      <Drawer opened={isOpen} onClose={() => setOpen(false)} position="right" title={i18n.__('admin_nav_menu')}>
        <div className="office-menu">
          {isRoot() && <PartitionSwitch />}
          <OwnLinks>
            <OwnLink href={pathTo('adminMain')} sign={MapPin}>
              {i18n.__('admin_nav_home')}
            </OwnLink>
          </OwnLinks>
          <h2>{i18n.__('admin_nav_applications')}</h2>
          <GameTypeList />
          <h2>{i18n.__('admin_nav_themes')}</h2>
          <ThemeList />
        </div>
      </Drawer>
    </>
  );
});

/** The bar at the head of every page of the back office. */
export const AdminMenu = observer(() => (
  <nav ref={belowBar} className="office-bar" aria-label={i18n.__('admin_nav_menu')}>
    <Logo />
    <div className="wide">
      <a className="office-bar-item" href={pathTo('adminMain')}>
        {i18n.__('admin_nav_home')}
      </a>
      <DropDown label={i18n.__('admin_nav_applications')}>
        <GameTypeList />
      </DropDown>
      <DropDown label={i18n.__('admin_nav_themes')}>
        <ThemeList />
      </DropDown>
    </div>
    <span className="office-bar-space" />
    {isRoot() && (
      <div className="wide">
        <PartitionSwitch />
      </div>
    )}
    <Credits />
    <News />
    <div className="wide">
      <DropDown label={<User size={18} aria-hidden />} name={i18n.__('admin_nav_account')}>
        <OwnLinks />
      </DropDown>
    </div>
    <SideMenu />
  </nav>
));
