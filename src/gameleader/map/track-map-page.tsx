import { published, type TeamDetail } from '#model/published.ts';
import './track-map.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { hasRandomLocations } from '#model/places/copy-model.ts';
import type { Team } from '#model/play/teams.ts';
import { Tracks } from '#model/play/tracks.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { MapView } from '#ui/map/map-view.tsx';
import { olderMapStyles } from '#ui/map/older-map-styles.ts';
import { TeamPin } from '#ui/map/team-pin.tsx';
import { useConsole } from '../console.ts';
import { GameleaderTeamSelect } from '../ui/team-select.tsx';
import { MapButtons } from './map-buttons.tsx';
import { MapCamera } from './map-camera.tsx';
import { isAtGame, mapEventsOf, startOf, trackedTeams } from './map-records.ts';
import { OwnMarkers, PositionError, useOwnPosition } from './own-position.tsx';
import { RandomReset } from './random-reset.tsx';
import { TrackMapState } from './track-map-state.ts';
import { EventDetails } from './trigger-details.tsx';
import { TriggerMarkers } from './trigger-markers.tsx';
import { ViewBar } from './view-bar.tsx';

/** Signs for a chosen team that is hidden, or sees no others. */
const Visibility = observer(({ team }: { team: Team }) => {
  const { theme } = useConsole();
  const seesOthers = team.othersVisible?.visible;
  if (!seesOthers && !team.invisible) return null;
  return (
    <div className={inColours(theme, 'itemBackground', 'textItem')}>
      <b>{team.teamName}</b>
      <ul>
        {seesOthers && <li>{i18n.__('gameleader_map_can_see_others')}</li>}
        {team.invisible && <li>{i18n.__('gameleader_team_invisible')}</li>}
      </ul>
    </div>
  );
});

const teamFields: TeamDetail[] = ['othersVisible', 'invisible', 'events', 'playerIconId'];

/** The map with the teams; and the triggers, as the game has them or in their state for one team. */
export default observer(function TrackMap() {
  const { group, groupId, teams, theme } = useConsole();
  const [start] = useState(() => startOf(group.game, window));
  const [state] = useState(() => new TrackMapState(start));
  useOwnPosition(state);
  const { displayEventsForTeam: chosen, selectedEvent, centerLatLng } = state;
  const isReady = useSubscriptions([
    published.Tracks({ groupId }),
    ...(chosen ? [published.Teams({ teamOrGroup: groupId, fields: teamFields, inDetail: chosen })] : []),
  ]);

  const tracked = trackedTeams(teams, Tracks.live.find({ groupId }));
  const first = isReady ? state.firstPosition : undefined;
  useEffect(() => {
    if (first) state.settle(isAtGame(first, group.game.events, tracked));
  });
  const team = teams.find(({ _id }) => _id === chosen);
  const teamAt = tracked.find(one => one.team === team)?.at;
  const events = mapEventsOf(team ? teamAt && team.events : group.game.events);
  const selectedTeam = team && { id: team._id, name: team.teamName };
  const isPlacedAtRandom = group.hasRandomLocations ?? hasRandomLocations(group.game);
  return (
    <>
      <div className="map-team">
        <GameleaderTeamSelect
          theme={theme}
          teams={tracked.map(one => one.team)}
          firstNull
          hideAllOption
          selected={team?._id ?? 'none'}
          changeHandler={({ currentTarget: { value } }) =>
            value === 'none' ? state.showGroup() : state.selectTeam(value)
          }
        />
      </div>
      <div
        className={`track-map ${team || state.moveMarkers ? 'triggers-first' : ''} ${state.follows === 'team' ? 'following' : ''}`}
      >
        <MapView className="track-map-canvas" center={start} zoom={globals.DEFAULT_ZOOM_PLAY} {...olderMapStyles()}>
          <MapCamera state={state} teamAt={teamAt} />
          <TriggerMarkers state={state} events={events} teamId={team?._id} isPlayed={tracked.length > 0} />
          <OwnMarkers state={state} start={start} />
          {tracked.map(({ team: { _id, teamName }, at }) => (
            <TeamPin
              key={_id}
              teamName={teamName}
              at={at}
              isChosen={_id === chosen}
              onPress={() => state.selectTeam(_id)}
            />
          ))}
        </MapView>
        <div className="map-notes">
          {team && <Visibility team={team} />}
          {state.locationFindingError && !state.ownPosition && state.follows === 'own position' && <PositionError />}
        </div>
        <MapButtons state={state} />
      </div>
      {selectedEvent && selectedTeam && (
        <EventDetails
          event={events.find(({ _id }) => _id === selectedEvent._id) ?? selectedEvent}
          selectedTeam={selectedTeam}
          closeCallback={() => state.selectEvent(undefined)}
        />
      )}
      {!selectedEvent && isPlacedAtRandom && (
        <RandomReset
          selectedTeam={selectedTeam ?? {}}
          centerLatLng={centerLatLng}
          firstPlacement={!group.randomLoginEventsPlaced}
          hasOwnPlaces={tracked.length > 0}
        />
      )}
      <ViewBar state={state} team={team} isTracked={!!teamAt} />
    </>
  );
});
