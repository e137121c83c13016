import { observer } from 'mobx-react-lite';
import { useNow } from '#ui/use-now.ts';
import { usePlay } from '../play/play.ts';
import { MapTimer } from './map-timer.tsx';
import { calcShortestTimer, hasMapTimer } from './running-timers.ts';

/** The clock over the map, for as long as the team has a timer to see. */
export const TimerContainer = observer(() => {
  const { group, team, theme } = usePlay();
  const now = useNow(hasMapTimer(team));
  const shortestTime = calcShortestTimer(team, now);
  return shortestTime && <MapTimer shortestTime={shortestTime} group={group} theme={theme} />;
});
