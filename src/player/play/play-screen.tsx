import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { goTo } from '#ui/navigation.ts';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import { GameMap } from '../map/game-map.tsx';
import { Properties } from '../scores/properties.tsx';
import { hasMapTimer } from '../timers/running-timers.ts';
import { TimerContainer } from '../timers/timer-container.tsx';
import { RoundButton } from '../ui/button.tsx';
import type { MapScreen } from './alerts.ts';
import { ContentBox, isMapInSight } from './content-box.tsx';
import { Controls, InboxButton } from './controls.tsx';
import { GameScreen } from './game-screen.tsx';
import { LogoBox } from './logo-box.tsx';
import { seesRanking } from './open-things.ts';
import { usePlay } from './play.ts';
import { SupportInfo } from './support-info.tsx';

/** The map under everything, the controls around it, and the route's page in one of the two boxes over it. */
export const PlayScreen = observer(({ children }: { children: ReactNode }) => {
  const { group, team, theme, userDevice, isDemo } = usePlay();
  const map = useRef<MapScreen>(null);
  const _id = group._id;
  const hasRanking = seesRanking(team, group);
  return (
    <GameScreen map={map}>
      <div className="onMap" inert={!isMapInSight()}>
        <UnseenHeading>{i18n.__('map_title')}</UnseenHeading>
        <GameMap ref={map} hide={!isMapInSight()} demo={isDemo} />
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
        {hasRanking && (
          <RoundButton
            icon="medal"
            className="toRanking"
            label={fixed.ranking}
            onClick={() => goTo('play.ranking_new', { _id })}
          />
        )}
        <TimerContainer />
      </ContentBox>
      <ContentBox placement="lower" page={children}>
        <InboxButton />
      </ContentBox>
    </GameScreen>
  );
});
