/*
 * Puts together the screen of the older interface: bars, map, the team's values, settings button
 * and menu, with a content box beside them when one is open. Navigation state decides whether the
 * map is in sight and whether there is a box. The ref made here connects `GameMap`, which fills
 * it, with `GameScreen`, which receives it.
 */
import '#ui/template-styles.ts';
import './play-screen.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { Icon } from '#ui/icon.tsx';
import { currentPage, goTo } from '#ui/navigation.ts';
import { PropertiesMenu } from '#ui/properties-menu.tsx';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import type { OlderTheme } from '../game-theme.ts';
import type { MapScreen } from '../play/alerts.ts';
import { ContentBox, isMapInSight, openBox } from '../play/content-box.tsx';
import { GameScreen } from '../play/game-screen.tsx';
import { usePlay } from '../play/play.ts';
import { shownProperties } from '../scores/shown-properties.ts';
import { useRoom } from '../scores/use-room.ts';
import { GameMap } from './game-map.tsx';
import { PlayMenu } from './play-menu.tsx';
import { TimerBar, TimerPage } from './timers.tsx';
import { TopBar } from './top-bar.tsx';

interface OlderPlayScreenProps {
  theme: OlderTheme;
  /** The page of the route. */
  children: ReactNode;
}

/** The older interface: its bars, menu and badges around the map, in the colour classes of its theme. */
export default observer(function OlderPlayScreen({ theme, children }: OlderPlayScreenProps) {
  const { group, team } = usePlay();
  // Null until `GameMap` has mounted, so whoever uses it has to allow for that.
  const map = useRef<MapScreen>(null);
  // There is room for at least one value, also on a phone that lies on its side.
  const room = Math.max(1, useRoom());
  // Makes the whole screen below inert, so that its buttons take neither taps nor focus, and tells
  // the map and the values to hide. `GameMap` isn't unmounted by it and keeps its state.
  const hide = !isMapInSight();
  const box = openBox();
  // The box stands outside the inert element, as it would otherwise be inert itself. The timers'
  // page is put in here instead of the route's children because it needs the theme.
  return (
    <GameScreen map={map}>
      <div className="olderPlay" inert={hide}>
        <UnseenHeading>{i18n.__('map_title')}</UnseenHeading>
        <TopBar theme={theme} />
        <TimerBar theme={theme} />
        <main>
          <GameMap ref={map} theme={theme} hide={hide} />
          <PropertiesMenu properties={shownProperties(group, team)} theme={theme} maxCount={room} hide={hide} />
          <button
            type="button"
            className={`roundItem settings ${inColours(theme, 'textButtonPrimary', 'buttonPrimary')}`}
            onClick={() => goTo('play.settings_new', { _id: group._id })}
          >
            <Icon name="settings" size={26} label={i18n.__('player_page_settings_caption')} />
          </button>
          <PlayMenu theme={theme} />
        </main>
      </div>
      {box && (
        <ContentBox
          placement={box}
          page={currentPage().name === 'play.timers_new' ? <TimerPage theme={theme} /> : children}
        />
      )}
    </GameScreen>
  );
});
