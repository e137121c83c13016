import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import type { FileInfo } from '#model/content/media.ts';
import { Icons } from '#model/office/icons.ts';
import { type Ground, groundOf } from '#model/places/ground.ts';
import type { Play } from '../play/play.ts';

interface PlayerIcon {
  url: string;
  /** Pixels of the icon's longer side. */
  size: number;
}

/** The settings of a game for its map. */
export interface MapSettings {
  center: Position;
  /** Where the game is; nothing when it comes to its teams. */
  ground?: Ground;
  /** The map follows the players, and triggers fire that they enter. */
  playerMode: boolean;
  /** The picture that a game without positions shows in place of the map. */
  defaultOverlay?: FileInfo;
  /** The group plays at once, perhaps indoors: there is no notice that the position is missing. */
  isInstant: boolean;
  /** Testers may put their team where they want it. */
  testMode: boolean;
  playerIcon?: PlayerIcon;
  /** The address of a GPX file. */
  route?: string;
  teamRoute?: string;
}

export function mapSettingsOf({ group, team }: Pick<Play, 'group' | 'team'>): MapSettings {
  const { gameCenterLatLng, gameGPX, genericProperties: game } = group.game;
  const own = Icons.live.findOne(team.playerIconId);
  const icon = own ?? Icons.live.findOne(game.gameTypePlayerIconId);
  const size = (own && team.playerIconSize) || game.gameTypePlayerIconSize || globals.IMG_SIZE_MAX;
  const placed = team.events?.find(({ latlng }) => latlng);
  const { visible, gpx } = team.mapGPX ?? {};
  const center = gameCenterLatLng ?? placed?.latlng ?? { lat: globals.DEFAULT_POS_LAT, lng: globals.DEFAULT_POS_LNG };
  return {
    center,
    ground: groundOf(team.events ?? [], center),
    playerMode: !game.gameTypeNoGps,
    defaultOverlay: game.gameTypeOverlayImage,
    isInstant: !!group.groupIsInstant,
    testMode: !!group.groupIsTest,
    playerIcon: icon?.url ? { url: icon.url, size } : undefined,
    route: (group.groupGPX ?? gameGPX)?.url,
    teamRoute: visible ? gpx?.url : undefined,
  };
}
