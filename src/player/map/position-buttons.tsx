import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Button } from '../ui/button.tsx';
import { useTheme } from '../ui/theme.ts';
import type { MapState } from './map-state.ts';
import { TurningButton } from './turning-button.tsx';

/** The button that leads back to the team; and there, between the map with north on top and the one that turns. */
export const PositionButton = observer(({ state }: { state: MapState }) => {
  const theme = useTheme();
  const { isAtTeam, mapCloseUp, mapRotation } = state;
  return (
    <TurningButton
      icon={mapCloseUp ? 'arrow' : 'target'}
      turn={mapCloseUp ? -mapRotation - 45 : 0}
      label={i18n.__('player_map_center')}
      isPressed={isAtTeam}
      className="roundButton"
      style={isAtTeam ? themeProvider.positionButtonActive(theme) : themeProvider.positionButton(theme)}
      onClick={state.tapPositionButton}
    />
  );
});

/** Turns a map back that the player has turned. */
export const NorthButton = observer(({ state }: { state: MapState }) => {
  const theme = useTheme();
  const { mapRotation, mapCloseUp } = state;
  if (Math.round(mapRotation) === 0 || mapCloseUp) return null;
  return (
    <TurningButton
      icon="arrow"
      turn={-mapRotation - 45}
      label={i18n.__('player_map_north')}
      className="roundButton"
      style={themeProvider.positionButtonActive(theme)}
      onClick={state.tapNorthButton}
    />
  );
});

/** Tells testers that the phone's own position doesn't count, and ends that. */
export const TestDraggingButton = observer(({ state }: { state: MapState }) => (
  <Button style={themeProvider.testDraggingButton(useTheme())} onClick={state.endTestDragging}>
    {i18n.__('player_map_testing_drag_off')}
  </Button>
));
