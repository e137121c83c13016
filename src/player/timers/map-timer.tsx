/*
 * Draws the button over the map that shows the soonest timer and opens the page of all timers. The
 * reading comes in ready-made, so nothing here ticks: the clock moves when the parent passes a
 * newer one.
 */
import './map-timer.css';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { clockText } from '#core/time.ts';
import type { Group } from '#model/places/groups.ts';
import { goTo } from '#ui/navigation.ts';
import type { StepTimerReading } from './step-timer.ts';
import { TimerClock } from './timer-clock.tsx';

interface MapTimerProps {
  shortestTime: StepTimerReading;
  group: Pick<Group, '_id'>;
  theme: PlayerTheme;
}

/** The clock over the map: the timer that ends first, and the way to all of them. */
export const MapTimer = observer(({ shortestTime, group, theme }: MapTimerProps) => {
  const { timeRemaining, remainingSeconds, durationInSeconds } = shortestTime;
  // A reading that is over is all zero and gives no text. The button then stays without its clock
  // and still leads to the timers; 90,500 ms would read 01:30.
  const text = timeRemaining > 0 ? clockText(timeRemaining) : '';
  return (
    <button
      type="button"
      className="mapTimer"
      style={themeProvider.mapButton(theme)}
      aria-label={`${fixed.timers} ${text}`}
      onClick={() => goTo('play.timers_new', { _id: group._id })}
    >
      {text && (
        <TimerClock type="map" value={remainingSeconds} duration={durationInSeconds} text={text} theme={theme} />
      )}
    </button>
  );
});
