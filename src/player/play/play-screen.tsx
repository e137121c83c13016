import './play-screen.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { currentPage, goTo } from '#core/navigation.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { ConnectionError } from '#ui/connection-error.tsx';
import { sendWaitingMessages } from '../chat/waiting-messages.ts';
import { GameMap } from '../map/game-map.tsx';
import { Properties } from '../scores/properties.tsx';
import { hasMapTimer } from '../timers/running-timers.ts';
import { TimerContainer } from '../timers/timer-container.tsx';
import { RoundButton } from '../ui/button.tsx';
import { Notifications } from '../ui/notifications.tsx';
import { Snow } from '../ui/snow.tsx';
import { loadFonts } from '../ui/web-fonts.ts';
import { ProgressBox } from '../uploads/progress-box.tsx';
import { announceAlerts, type MapScreen } from './alerts.ts';
import { ContentBox, isMapInSight } from './content-box.tsx';
import { Controls, InboxButton } from './controls.tsx';
import { LogoBox } from './logo-box.tsx';
import { seesRanking } from './open-things.ts';
import { usePlay } from './play.ts';
import { SupportInfo } from './support-info.tsx';

/** The map under everything, the controls around it, and the route's page in one of the two boxes over it. */
export const PlayScreen = observer(({ children }: { children: ReactNode }) => {
  const play = usePlay();
  const { group, team, theme, userDevice } = play;
  const map = useRef<MapScreen>(null);
  const { name } = currentPage();
  const _id = group._id;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another team has other alerts.
  useEffect(() => announceAlerts(play, map), [play, team._id]);
  useEffect(() => phone.keepAwake(), []);
  useEffect(sendWaitingMessages, []);
  useEffect(() => loadFonts(theme ?? {}), [theme]);

  const isChoosingCamera = name === 'play.camera_select_new';
  const hasRanking = seesRanking(team, group);
  return (
    <div className={`playScreen ${name === 'play.qr_scanner_new' ? 'isScanning' : ''}`}>
      <div className="onMap" inert={!isMapInSight()}>
        <GameMap ref={map} hide={!isMapInSight()} demo={play.isDemo} />
        <LogoBox />
        <Properties />
        <Controls />
        {group.groupMainMode && <SupportInfo main={userDevice.main ?? false} />}
      </div>
      <ContentBox placement="upper" page={children} isSmall={!hasRanking && !hasMapTimer(team)}>
        <RoundButton
          icon="settings"
          className="toSettings"
          style={{ ...themeProvider.icon(theme), backgroundColor: 'transparent' }}
          label={i18n.__('player_page_settings_caption')}
          onClick={() => goTo('play.settings_new', { _id })}
        />
        {hasRanking && <RoundButton icon="medal" label="Ranking" onClick={() => goTo('play.ranking_new', { _id })} />}
        <TimerContainer />
      </ContentBox>
      {isChoosingCamera && (
        <button
          type="button"
          className="besideSheet"
          aria-label={i18n.__('close')}
          onClick={() => goTo('play.home_new', { _id })}
        />
      )}
      <ContentBox placement="lower" page={children}>
        <InboxButton />
      </ContentBox>
      <ConnectionError />
      <ProgressBox />
      <Notifications />
      <Snow group={group} />
    </div>
  );
});
