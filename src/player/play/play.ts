import { createContext, useContext } from 'react';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import type { Group } from '#model/places/groups.ts';
import type { Device } from '#model/play/devices.ts';
import type { Message } from '#model/play/messages.ts';
import type { Team } from '#model/play/teams.ts';
import type { Track } from '#model/play/tracks.ts';
import type { OlderTheme } from '../game-theme.ts';

/** The right of this phone: a support device leaves positions, buttons and answers to its team's main device. */
export type UserDevice = { main: true } | Device;

/** Another team on the map, with its last position. */
export type OtherTeam = Team & { lastTrack: Track };

/**
 * The data of the play pages. All of it is observed: a page that is an `observer` shows again when something changes
 * that it read, and only then.
 */
export interface Play {
  readonly group: Group;
  /** The team, with the triggers that others have placed on everybody's map. */
  readonly team: Team;
  readonly theme: PlayerTheme;
  /** The group plays in the older interface, in these colours. */
  readonly olderTheme?: OlderTheme;
  readonly userDevice: UserDevice;
  /** The other teams that this one may see on the map. */
  readonly otherTeams: readonly OtherTeam[];
  /** The last position of the team's main device, for a support device. */
  readonly mainTrack: Track | undefined;
  /** The team's chat with its game leader, oldest first. */
  readonly messages: readonly Message[];
  /** The game's logo, after the group's own when it has one too. */
  readonly logoUrl: string | readonly string[];
  /** The preview of a theme: nobody plays here. */
  readonly isDemo?: boolean;
}

export const PlayContext = createContext<Play | undefined>(undefined);

export function usePlay(): Play {
  const play = useContext(PlayContext);
  if (!play) throw new Error('This component belongs on a play page.');
  return play;
}
