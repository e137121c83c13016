import './notifications.css';
import { observer } from 'mobx-react-lite';
import { closeNotice, notices, type ShownNotice, useShortStay } from '#ui/notices.ts';
import { Notification } from './notification.tsx';

/** More would hide the game. */
const atOnce = 3;

function Toast({ notice }: { notice: ShownNotice }) {
  useShortStay(notice);
  return <Notification notice={notice} onClose={() => closeNotice(notice.id)} />;
}

/** The notices of the player interface, above everything. */
export const Notifications = observer(() => (
  <div className="playNotifications">
    {notices.slice(-atOnce).map(notice => (
      <Toast key={notice.id} notice={notice} />
    ))}
  </div>
));
