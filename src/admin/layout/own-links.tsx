/*
 * Builds the list of links around the account, used both by the bar's drop-down and by the drawer
 * for narrow screens. Some links depend on a role, on public settings or on a live Integrations
 * record, and are left out when that is lacking. Addresses come from pathTo, except that of the
 * tutorials, which is a setting and opens in a new tab.
 */
import type { LucideIcon } from 'lucide-react';
import CircleHelp from 'lucide-react/icons/circle-help';
import Flag from 'lucide-react/icons/flag';
import LogOut from 'lucide-react/icons/log-out';
import Plug from 'lucide-react/icons/plug';
import ScanLine from 'lucide-react/icons/scan-line';
import Settings from 'lucide-react/icons/settings';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { Integrations } from '#model/booking/booking.ts';
import { pageClient } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { pathTo } from '#ui/navigation.ts';
import { isRoot, userIsInRole } from '#ui/rights.ts';

/** Whether the customer is connected with the booking platform, and chooses what bookings become. */
const hasBookings = () =>
  !!publicSettings().SHOW_API_SETTINGS &&
  (isRoot() || !!Integrations.live.findOne({ userId: pageClient().userId ?? '' }));

/** The address of the tutorials in the interface language. */
function tutorialsAddress(): string | undefined {
  // Dutch gets the Dutch address, and any other language, or none, the English one. One language
  // does not stand in for the other: if the address is not set the result is undefined, and
  // OwnLinks drops the link.
  const { TUTORIALS_URL } = publicSettings();
  return i18n.getLanguage() === 'nl' ? TUTORIALS_URL?.nl : TUTORIALS_URL?.en;
}

interface OwnLinkProps {
  href: string;
  /**
   * The component itself, not an element, so that OwnLink decides on size and hides it from screen
   * readers.
   */
  sign: LucideIcon;
  /** The link opens beside the back office. */
  isOutside?: boolean;
  /**
   * Plain text, because the sign is hidden from screen readers and this is all that names the
   * link.
   */
  children: string;
}

/**
 * The prop is renamed to Sign because JSX takes a lower-case tag for an HTML element. For a link
 * that is not outside, the spread adds no attributes.
 */
export const OwnLink = observer(({ href, sign: Sign, isOutside, children }: OwnLinkProps) => (
  <li>
    <a href={href} {...(isOutside && { target: '_blank', rel: 'noreferrer' })}>
      <Sign size={18} aria-hidden /> {children}
    </a>
  </li>
));

/** The links around one's own account and work, after those given. */
export const OwnLinks = observer(({ children }: { children?: ReactNode }) => {
  const tutorials = tutorialsAddress();
  // The bookings link needs SHOW_API_SETTINGS in any case; with it on, root sees the link even
  // without an Integrations record, others only with one of their own.
  return (
    <ul className="office-links">
      {children}
      <OwnLink href={pathTo('adminSettings')} sign={Settings}>
        {i18n.__('admin_nav_settings')}
      </OwnLink>
      {userIsInRole('gameleader') && (
        <OwnLink href={pathTo('gameleaderGroupSelection')} sign={Flag}>
          {i18n.__('admin_nav_console')}
        </OwnLink>
      )}
      <OwnLink href={pathTo('ar.items.overview')} sign={ScanLine}>
        {i18n.__('admin_nav_ar')}
      </OwnLink>
      {hasBookings() && (
        <OwnLink href={pathTo('gametype.api')} sign={Plug}>
          {i18n.__('admin_nav_bookings')}
        </OwnLink>
      )}
      {tutorials && (
        <OwnLink href={tutorials} sign={CircleHelp} isOutside>
          {i18n.__('admin_nav_tutorials')}
        </OwnLink>
      )}
      <OwnLink href={pathTo('logout')} sign={LogOut}>
        {i18n.__('admin_nav_logout')}
      </OwnLink>
    </ul>
  );
});
