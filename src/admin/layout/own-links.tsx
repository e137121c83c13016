import CircleHelp from 'lucide-react/icons/circle-help';
import Flag from 'lucide-react/icons/flag';
import LogOut from 'lucide-react/icons/log-out';
import Plug from 'lucide-react/icons/plug';
import ScanLine from 'lucide-react/icons/scan-line';
import Settings from 'lucide-react/icons/settings';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { pathTo } from '#core/navigation.ts';
import { Integrations } from '#model/places/booking.ts';
import { pageClient } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { isRoot, userIsInRole } from '#ui/rights.ts';

/** Customers that are connected with the booking platform choose there what bookings become. */
const hasBookings = () =>
  !!publicSettings().SHOW_API_SETTINGS &&
  (isRoot() || !!Integrations.live.findOne({ userId: pageClient().userId ?? '' }));

/** The address of the tutorials in the interface language. */
function tutorials(): string | undefined {
  const { TUTORIALS_URL } = publicSettings();
  return i18n.getLanguage() === 'nl' ? TUTORIALS_URL?.nl : TUTORIALS_URL?.en;
}

/** The links around one's own account and work. */
export const OwnLinks = observer(() => (
  <ul className="office-links">
    <li>
      <a href={pathTo('adminSettings')}>
        <Settings size={18} aria-hidden /> {i18n.__('admin_nav_settings')}
      </a>
    </li>
    {userIsInRole('gameleader') && (
      <li>
        <a href={pathTo('gameleaderGroupSelection')}>
          <Flag size={18} aria-hidden /> {i18n.__('admin_nav_console')}
        </a>
      </li>
    )}
    <li>
      <a href={pathTo('ar.items.overview')}>
        <ScanLine size={18} aria-hidden /> {i18n.__('admin_nav_ar')}
      </a>
    </li>
    {hasBookings() && (
      <li>
        <a href={pathTo('gametype.api')}>
          <Plug size={18} aria-hidden /> {i18n.__('admin_nav_bookings')}
        </a>
      </li>
    )}
    {tutorials() && (
      <li>
        <a href={tutorials()} target="_blank" rel="noreferrer">
          <CircleHelp size={18} aria-hidden /> {i18n.__('admin_nav_tutorials')}
        </a>
      </li>
    )}
    <li>
      <a href={pathTo('logout')}>
        <LogOut size={18} aria-hidden /> {i18n.__('admin_nav_logout')}
      </a>
    </li>
  </ul>
));
