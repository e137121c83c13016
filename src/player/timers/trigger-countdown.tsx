import { observer } from 'mobx-react-lite';
import { useEffect, useEffectEvent, useState } from 'react';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { type CountdownTarget, tick, untouched } from './countdown.ts';
import { type ClockKind, TimerClock } from './timer-clock.tsx';

interface TriggerCountdownProps extends CountdownTarget {
  theme: PlayerTheme;
}

/** Ticks by itself until a trigger becomes active or inactive. */
const TriggerCountdown = observer(({ type, theme, ...target }: TriggerCountdownProps & { type: ClockKind }) => {
  const [countdown, setCountdown] = useState(untouched);
  const { text, value, hasEnded } = countdown;
  const tickOnce = useEffectEvent(() => setCountdown(tick(countdown, target)));
  useEffect(() => {
    if (hasEnded) return;
    const ticking = setInterval(() => tickOnce(), 1000);
    return () => clearInterval(ticking);
  }, [hasEnded]);
  if (text === undefined) return null;
  return <TimerClock type={type} value={value} duration={target.duration} text={text} theme={theme} />;
});

/** The countdown on a marker of the map. */
export const MarkerTimer = observer((props: TriggerCountdownProps) => <TriggerCountdown {...props} type="marker" />);

/** The countdown on a button of the trigger page. */
export const UserTriggerTimer = observer((props: TriggerCountdownProps) => (
  <TriggerCountdown {...props} type="trigger" />
));
