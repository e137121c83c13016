/*
 * Shows the way to one compass target, in short on a button and in full on a page. Both pick the
 * target with chosen and work out the way with wayTo from the location and bearing in the shared
 * MapState, so they agree. The page also reports the target it shows back to that state, which
 * keeps the choice steady when the list changes.
 */
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Icon } from '#ui/icon.tsx';
import { Select } from '../ui/select.tsx';
import { useTheme } from '../ui/theme.ts';
import { type CompassTarget, wayTo } from './compass.ts';
import type { MapState } from './map-state.ts';
import { TurningButton } from './turning-button.tsx';

interface CompassProps {
  state: MapState;
  /** The targets, of which there is at least one. */
  targets: readonly CompassTarget[];
}

/** The target that shows. A player who follows the first one isn't led elsewhere when another comes before it. */
function chosen({ state, targets }: CompassProps): CompassTarget | undefined {
  const find = (id: string | undefined) => targets.find(({ _id }) => _id === id);
  // The player's own choice comes first, then the target shown last, then the first in the list.
  // An id that has left the list finds nothing and falls through: with "b" followed and the list
  // now "c", "a", the result is "c".
  return find(state.selectedCompass) ?? find(state.followedCompass) ?? targets[0];
}

/**
 * Gives undefined when the target has no title or none in this language; the callers then put the
 * general "follow" text in its place.
 */
const ownTitle = ({ title }: CompassTarget) => title?.[i18n.getLanguage() ?? ''];

/** Opens and closes the compass, and shows the way by itself. */
export const CompassButton = observer(({ state, targets }: CompassProps) => {
  const theme = useTheme();
  const target = chosen({ state, targets });
  const way = target && wayTo(target, state.currentLocation, state.bearing);
  const isOpen = state.compassPageOpen;
  const look = isOpen ? themeProvider.compassButtonActive : themeProvider.compassButton;
  return (
    <TurningButton
      icon={isOpen ? 'close' : 'arrow'}
      turn={isOpen ? 0 : way?.turn}
      className="compassButton"
      style={look(theme)}
      onClick={state.toggleCompass}
    >
      <span>{i18n.__(isOpen ? 'player_close_compass' : 'player_open_compass')}</span>
      {!isOpen && <span className="count">{targets.length}</span>}
    </TurningButton>
  );
});

/** Shows the way to one of the targets: an arrow and the metres. */
export const CompassPage = observer(({ state, targets }: CompassProps) => {
  const theme = useTheme();
  const target = chosen({ state, targets });
  const targetId = target?._id;
  // Depends on the id, since compassTargetsOf builds new objects at each call and the target
  // itself would run this each time. It stands before the early return because hooks must run in
  // every render.
  useEffect(() => void state.followCompass(targetId), [state, targetId]);
  if (!target) return null;
  // Undefined without a location: the arrow then stays at 0 degrees and the distance reads "...".
  // With an angle of 90 and a bearing of 30 the turn is 90 - 30 + 135 = 195.
  const way = wayTo(target, state.currentLocation, state.bearing);
  // Targets without a title are told apart by their place in the list: the second one gets the
  // number 2.
  const numbered = targets.map((each, i) => ({
    value: each._id,
    label: ownTitle(each) || `${i18n.__('follow')} ${i + 1}`,
  }));
  return (
    <section className="compassPage" style={themeProvider.compassBox(theme)} aria-live="off">
      {targets.length > 1 && (
        <Select label={i18n.__('follow')} options={numbered} value={target._id} onChange={state.selectCompass} />
      )}
      <h2 style={themeProvider.compassHeading(theme)}>{ownTitle(target) || i18n.__('follow')}</h2>
      <div className="compassWay">
        <div className="compassArrow" style={{ ...themeProvider.compassArrow(theme), rotate: `${way?.turn ?? 0}deg` }}>
          <Icon name="arrow" size={120} />
        </div>
        <p className="compassDistance">{`${way?.distance ?? '...'} m`}</p>
      </div>
      {state.currentLocation && !state.bearing && (
        <p className="compassNotice" style={themeProvider.errorMessage(theme)}>
          {i18n.__('player_compass_error')}
        </p>
      )}
    </section>
  );
});
