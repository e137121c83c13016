import type { Texts } from '#core/languages.ts';
import type { GPXRoute } from '#model/content/media.ts';
import type { LinkEntry } from '#model/content/texts.ts';
import type { SentLocation } from '#model/places/location-operations.ts';
import type { Location } from '#model/places/locations.ts';
import { languagesLacking, textsIn } from '../gametype/editor-texts.ts';

/** The values in the form of a Location, beside its icon. */
export interface LocationValues {
  gameName: Texts;
  gameDescription: Texts;
  gameLanguages: string[];
  gameGPX: GPXRoute | null;
  gameLinks: Partial<LinkEntry>[];
  /** A tag's id, or the name of a new one. */
  gameBillingTag: string | undefined;
  lobbySupport: boolean;
}

export const valuesOf = (location: Omit<Location, 'properties' | 'events' | 'actions'>): LocationValues => ({
  gameName: location.gameName,
  gameDescription: location.gameDescription ?? {},
  gameLanguages: location.gameLanguages,
  gameGPX: location.gameGPX ?? null,
  gameLinks: location.gameLinks ?? [],
  gameBillingTag: location.gameBillingTag,
  lobbySupport: location.lobbySupport ?? false,
});

/** The record that a save sends. Texts in a language that the Location no longer has go with that language. */
export const recordOf = (values: LocationValues, gameIconId: string | null | undefined): SentLocation => ({
  ...values,
  gameName: textsIn(values.gameLanguages, values.gameName),
  gameDescription: textsIn(values.gameLanguages, values.gameDescription),
  gameIconId,
});

/** The languages that lack a name or a description; none where all of them do. */
export function emptyLanguages({ gameName, gameDescription }: LocationValues, languages: readonly string[]): string[] {
  const lacking = languagesLacking(languages, gameName, gameDescription);
  return lacking.length < languages.length ? lacking : [];
}
