/*
 * Covers an assignment with up to two independent parts: a card with the reason, and a button to
 * the group's home page for a phone that isn't its team's main device. A main device therefore
 * gets the reason alone, and another phone may get the button alone.
 */
import './status-overlay.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { UserAction } from '#model/play/progress.ts';
import { Icon } from '#ui/icon.tsx';
import { goTo } from '#ui/navigation.ts';
import { usePlay } from '../play/play.ts';
import { Button } from '../ui/button.tsx';
import { Card } from '../ui/card.tsx';
import { coverText } from './assignment-status.ts';

/** Lies over an assignment that this phone can't answer for now, and says why. */
export const Overlay = observer(({ userAction, now }: { userAction: UserAction; now: number }) => {
  const { group, theme, userDevice } = usePlay();
  // The time comes from the caller, so the reason changes only as the caller passes a new one.
  // Without a text the card is left out.
  const text = coverText(userAction, now);
  return (
    <div className="statusOverlay">
      <div className="inSight">
        {text && (
          <Card className="reason" role="status" style={themeProvider.assignmentHeader(theme)}>
            {userAction.status === 'expired' && <Icon name="clock" size={64} />}
            <span>{text}</span>
          </Card>
        )}
        {!userDevice.main && (
          <Button onClick={() => goTo('play.home_new', { _id: group._id })}>
            {i18n.__('player_menu_backtomap_linktext')}
          </Button>
        )}
      </div>
    </div>
  );
});
