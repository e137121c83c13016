import './game-screen.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, type RefObject, useEffect } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { sendWaitingMessages } from '#ui/chat/waiting-messages.ts';
import { ConnectionError } from '#ui/connection-error.tsx';
import { currentPage, goTo } from '#ui/navigation.ts';
import { deliverWaitingAnswers } from '../assignments/answering.ts';
import { Notifications } from '../ui/notifications.tsx';
import { Snow } from '../ui/snow.tsx';
import { loadFonts } from '../ui/web-fonts.ts';
import { ProgressBox } from '../uploads/progress-box.tsx';
import { announceAlerts, type MapScreen } from './alerts.ts';
import { usePlay } from './play.ts';

interface GameScreenProps {
  map: RefObject<MapScreen | null>;
  children: ReactNode;
}

/** The screen of every game around its map, in either interface: its alerts, notices and uploads. */
export const GameScreen = observer(({ map, children }: GameScreenProps) => {
  const play = usePlay();
  const { group, team, theme } = play;
  const { name } = currentPage();

  // biome-ignore lint/correctness/useExhaustiveDependencies: another team has other alerts.
  useEffect(() => {
    return announceAlerts(play, map);
  }, [play, map, team._id]);
  useEffect(() => {
    return phone.keepAwake();
  }, []);
  useEffect(() => void sendWaitingMessages(), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each team.
  useEffect(() => void deliverWaitingAnswers(team), [team._id]);
  useEffect(() => void loadFonts(theme ?? {}), [theme]);

  return (
    <div className={`playScreen ${name === 'play.qr_scanner_new' ? 'isScanning' : ''}`}>
      {children}
      {name === 'play.camera_select_new' && (
        <button
          type="button"
          className="besideSheet"
          aria-label={i18n.__('close')}
          onClick={() => goTo('play.home_new', { _id: group._id })}
        />
      )}
      <ConnectionError />
      <ProgressBox />
      <Notifications />
      <Snow group={group} />
    </div>
  );
});
