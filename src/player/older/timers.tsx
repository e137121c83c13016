/*
 * Shows the team's timers in the older interface, as a bar with the soonest one and as a page that
 * lists them. Both work out the timers from the team and the time of `useNow` at each render, so
 * no countdown is stored here that could drift from the clock.
 */
import './timers.css';
import { observer } from 'mobx-react-lite';
import { applyText, inColours } from '#core/colour-classes.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { trimString } from '#core/texts.ts';
import { clockTime } from '#core/time.ts';
import { Icon } from '#ui/icon.tsx';
import { goTo } from '#ui/navigation.ts';
import { anyText } from '#ui/own-text.ts';
import { useNow } from '#ui/use-now.ts';
import type { OlderTheme } from '../game-theme.ts';
import { usePlay } from '../play/play.ts';
import { listedTimers, type ShownTimer, shownTimers, soonestTimer } from '../timers/older-timers.ts';
import { Page } from '../ui/page.tsx';

interface TimersProps {
  theme: OlderTheme;
}

/**
 * The text is chosen first and trimmed afterwards, so the length applies to what is shown: 35 in
 * the bar, 50 in the list.
 */
const nameOf = ({ event }: ShownTimer, length: number) => trimString(anyText(event.eventName), length);

/** The timer that ends first, in one line, which leads to all of them. */
export const TimerBar = observer(({ theme }: TimersProps) => {
  const { group, team } = usePlay();
  // `useNow` runs before the early return, which keeps the order of hooks the same with and
  // without a timer.
  const soonest = soonestTimer(shownTimers(team, useNow()));
  if (!soonest) return null;
  return (
    <button
      type="button"
      className={`timerBar ${inColours(theme, 'textButtonPrimary', 'text')}`}
      onClick={() => goTo('play.timers_new', { _id: group._id })}
    >
      <Icon name="clock" />
      <span>
        <span>{nameOf(soonest, 35)}</span> - <b className={applyText(theme.textItem)}>{clockTime(soonest.remaining)}</b>
      </span>
    </button>
  );
});

const TimerDetails = observer(({ timer, theme }: TimersProps & { timer: ShownTimer }) => (
  <li>
    <b className={applyText(theme.textItem)}>{nameOf(timer, 50)}</b>
    <time>{clockTime(timer.remaining)}</time>
  </li>
));

/**
 * Reads the time here and not in `TimerPage`, so a render caused by the clock leaves the page
 * around the list alone.
 */
const TimerList = observer(({ theme }: TimersProps) => {
  const timers = listedTimers(shownTimers(usePlay().team, useNow()));
  if (!timers.length) return <p className={applyText(theme.textItem)}>{i18n.__('player_timers_empty_timer')}</p>;
  // The event's id is the key, so an event may stand in the list just once.
  return (
    <ul>
      {timers.map(timer => (
        <TimerDetails key={timer.event._id} timer={timer} theme={theme} />
      ))}
    </ul>
  );
});

/** The next timers of the team. */
export const TimerPage = observer(({ theme }: TimersProps) => (
  <Page title={fixed.timers}>
    <div className={`olderTimers ${inColours(theme, 'itemBackground', 'textItem')}`}>
      <TimerList theme={theme} />
    </div>
  </Page>
));
