import '#ui/engine-signs.css';
import './notification.css';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { inlineMarkup } from '#core/inline-marks.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { Icon, type IconName } from '#ui/icon.tsx';
import { currentPage, goTo } from '#ui/navigation.ts';
import type { Notice } from '#ui/notices.ts';

interface KindLook {
  icon: IconName;
  box: typeof themeProvider.alert;
  arrow: typeof themeProvider.alertLink;
  title?: TextKey;
}

const looks: Record<Notice['kind'], KindLook> = {
  info: { icon: 'bell', box: themeProvider.alert, arrow: themeProvider.alertLink },
  success: {
    icon: 'check',
    box: themeProvider.alertSuccess,
    arrow: themeProvider.alertSuccessLink,
    title: 'player_alert_success',
  },
  warning: {
    icon: 'alert',
    box: themeProvider.alertWarning,
    arrow: themeProvider.alertWarningLink,
    title: 'player_alert_warning',
  },
  error: {
    icon: 'close',
    box: themeProvider.alertError,
    arrow: themeProvider.alertErrorLink,
    title: 'player_alert_error',
  },
};

/** A notice that is neither good nor bad news takes its title from the page to which it leads. */
function titleOfInfo(link: string | undefined): TextKey | undefined {
  if (link === 'open-inbox') return 'player_alert_assignment';
  return !link || link === 'open-messages' ? 'player_alert_message' : undefined;
}

function follow(link: string | undefined, linkId: string | undefined): void {
  const { _id = '' } = currentPage().params;
  if (link === 'open-messages') goTo('play.inbox_new', { _id });
  if (link === 'open-inbox' && linkId) {
    goTo('play.assignments_new.item_new', { _id, _eventId: linkId }, { skipAnimation: true });
  }
}

/** Pixels to the side, after which a finger wipes the notice away. */
const swipe = 25;

interface NotificationProps {
  notice: Notice;
  onClose(): void;
}

/** One notice in the colours of the game. A tap follows its link, a swipe puts it away. */
export const Notification = observer(({ notice: { kind, message, options }, onClose }: NotificationProps) => {
  const theme = options.theme as PlayerTheme;
  const [link, linkId] = [options.link, options.linkId].map(value => (value ? String(value) : undefined));
  const { icon, box, arrow, title = titleOfInfo(link) } = looks[kind];
  const start = useRef<number>(undefined);
  return (
    <div className="playNotification s-alert-box-inner" style={box(theme)}>
      <Icon name={icon} size={28} />
      {/* Screen readers tell what stands in here itself: of a button's texts they tell the first. */}
      <p role={kind === 'error' ? 'alert' : 'status'} style={themeProvider.alertText(theme)}>
        {title && (
          <strong className="title" style={themeProvider.alertHeader(theme)}>
            {i18n.__(title)}
          </strong>
        )}
        <span>{inlineMarkup(message)}</span>
        <button
          type="button"
          aria-label={i18n.__(title ?? 'close')}
          onPointerDown={event => {
            start.current = event.clientX;
          }}
          onPointerUp={event => {
            if (Math.abs(event.clientX - (start.current ?? event.clientX)) > swipe) onClose();
          }}
          onClick={() => {
            onClose();
            follow(link, linkId);
          }}
        />
      </p>
      {link && (
        <span style={arrow(theme)}>
          <Icon name="next" size={24} />
        </span>
      )}
    </div>
  );
});
