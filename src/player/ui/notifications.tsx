import './notifications.css';
import { observer } from 'mobx-react-lite';
import { currentPage } from '#ui/navigation.ts';
import { closeNotice, notices, type ShownNotice, useShortStay } from '#ui/notices.ts';
import { Notification } from './notification.tsx';

/** How many notices show at once: more would hide the game, or the next question. The others come in their turn. */
const atOnce = () => (currentPage().name === 'play.assignments_new.item_new' ? 1 : 2);

const millisecondsToRead = 5000;

/** Milliseconds for a notice while others wait: a quick team would read of an answer two questions later. */
const millisecondsToSkim = ({ message }: ShownNotice) => Math.min(1500 + 50 * message.length, millisecondsToRead);

const Toast = observer(({ notice }: { notice: ShownNotice }) => {
  const timeout = notices.length > atOnce() ? millisecondsToSkim(notice) : millisecondsToRead;
  useShortStay({ ...notice, options: { timeout, ...notice.options } });
  return <Notification notice={notice} onClose={() => closeNotice(notice.id)} />;
});

/** The notices of the player interface, above everything. */
export const Notifications = observer(() => (
  <div className="playNotifications">
    {notices.slice(0, atOnce()).map(notice => (
      <Toast key={notice.id} notice={notice} />
    ))}
  </div>
));
