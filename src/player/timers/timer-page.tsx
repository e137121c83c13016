/*
 * Lists the running timers as cards, the soonest first, or a sentence when there are none. The
 * rows are worked out anew at each render from the time that useNow gives.
 */
import './timer-page.css';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clockText } from '#core/time.ts';
import { anyText } from '#ui/own-text.ts';
import { useNow } from '#ui/use-now.ts';
import { usePlay } from '../play/play.ts';
import { Card } from '../ui/card.tsx';
import { Page } from '../ui/page.tsx';
import { activeTimers } from './running-timers.ts';
import { TimerClock } from './timer-clock.tsx';

/** All running timers that the team may see. */
export default observer(function TimerPage() {
  const { team, theme } = usePlay();
  // A timer leaves the list once less than a second remains. A paused one with more than that is
  // listed too, and its time stands still.
  const timers = activeTimers(team, useNow());
  return (
    <Page title={fixed.timers}>
      {timers.length === 0 && <p>{i18n.__('player_timers_empty_timer')}</p>}
      {timers.map(({ key, event, reading }) => (
        <Card key={key} className="timerItem">
          <TimerClock
            value={reading.remainingSeconds}
            duration={reading.durationInSeconds}
            text={clockText(reading.timeRemaining)}
            theme={theme}
          />
          <h2>{anyText(event.eventName)}</h2>
        </Card>
      ))}
    </Page>
  );
});
