import './notifications.css';
import { observer } from 'mobx-react-lite';
import { closeNotice, notices, type ShownNotice, useShortStay } from '#ui/notices.ts';
import { Notification } from './notification.tsx';

/** More would hide the game: the others come in their turn. */
const atOnce = 2;

const millisecondsToRead = 5000;

const Toast = observer(({ notice }: { notice: ShownNotice }) => {
  useShortStay({ ...notice, options: { timeout: millisecondsToRead, ...notice.options } });
  return <Notification notice={notice} onClose={() => closeNotice(notice.id)} />;
});

/** The notices of the player interface, above everything. */
export const Notifications = observer(() => (
  <div className="playNotifications">
    {notices.slice(0, atOnce).map(notice => (
      <Toast key={notice.id} notice={notice} />
    ))}
  </div>
));
