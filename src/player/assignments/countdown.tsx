import { observer } from 'mobx-react-lite';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { clockText } from '#core/time.ts';
import { useNow } from '#ui/use-now.ts';
import { TimerClock } from '../timers/timer-clock.tsx';
import { useTheme } from '../ui/theme.ts';
import { secondsLeft } from './time-limit.ts';

/** The time that the team still has. It stays in sight while the assignment is read and answered. */
export const Countdown = observer(({ limit, start }: { limit: number; start: number | undefined }) => {
  const theme = useTheme();
  const left = secondsLeft(limit, start, useNow());
  if (left === undefined) return null;
  return (
    <div className="answerClock" style={themeProvider.assignmentItem(theme)}>
      <TimerClock value={left} duration={limit} text={clockText(left * 1000)} theme={theme} />
    </div>
  );
});
