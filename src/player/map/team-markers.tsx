import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { isSame } from '#platform/shared/changes.ts';
import { TeamPin } from '#ui/map/team-pin.tsx';
import { usePlay } from '../play/play.ts';
import { nextPins, type TeamPins } from './team-pins.ts';

/** The markers of the other teams. */
export const TeamMarkers = observer(() => {
  const { otherTeams } = usePlay();
  const [pins, setPins] = useState<TeamPins>({});
  const next = nextPins(pins, otherTeams);
  if (!isSame(next, pins)) setPins(next);
  return Object.entries(next).map(([teamId, pin]) => <TeamPin key={teamId} {...pin} />);
});
