import { globals } from '#core/globals.ts';
import type { Texts } from '#core/languages.ts';
import { intersectionObjects } from '#core/values.ts';
import type { SentGameType } from '#model/content/game-type-operations.ts';
import { type GameType, mostLetters } from '#model/content/game-types.ts';
import type { FileInfo } from '#model/content/media.ts';
import type { LinkEntry } from '#model/content/texts.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { writtenIn } from './editor-texts.ts';

/** The ways of messages: only with the second may teams write to their host. */
export const messageModes = ['one-way', 'two-way'] as const;

/** The values in the form of a game type. */
export interface GameTypeValues {
  gameTypeName: Texts;
  gameTypeDescription: Texts;
  gameTypeLinks: Partial<LinkEntry>[];
  gameTypePublic: boolean;
  gameTypePublicUsers: string[];
  gameTypePushToAll: boolean;

  // All others are settings:
  gameTypeLanguages: string[];
  gameTypePlayerIconSize: number;
  gameTypeMessageMode: (typeof messageModes)[number];
  /** Empty: the standard look. */
  gameTypeTheme: string;
  gameTypeChatButton: Texts;
  gameTypeAssignmentButton: Texts;
  gameTypeSwitchInbox: boolean;
  gameTypeHideCamera: boolean;
  gameTypeNoGps: boolean;
  gameTypeOverlayImage: FileInfo | undefined;
  gameTypeSendEndEmail: boolean;
  /** A tag's id, or the name of a new one. */
  gameTypeBillingTag: string | undefined;
}

/** The player languages of a game type, in the order of these. One without any begins with the first. */
export function languagesOf(gameType: GameType | undefined): string[] {
  const offered = globals.AVAILABLE_LANGUAGES;
  const own = intersectionObjects(offered, gameType?.genericProperties.gameTypeLanguages ?? []);
  return own.length ? own : offered.slice(0, 1);
}

export function valuesOf(gameType: GameType | undefined): GameTypeValues {
  const settings = gameType?.genericProperties ?? {};
  const mode = settings.gameTypeMessageMode?.toLowerCase();
  return {
    gameTypeName: gameType?.gameTypeName ?? {},
    gameTypeDescription: gameType?.gameTypeDescription ?? {},
    gameTypeLinks: gameType?.gameTypeLinks ?? [],
    gameTypePublic: gameType?.gameTypePublic ?? false,
    gameTypePublicUsers: gameType?.gameTypePublicUsers ?? [],
    gameTypePushToAll: (gameType ? gameType.gameTypePushToAll : publicSettings().defaultAdvancedPush) ?? false,
    gameTypeLanguages: languagesOf(gameType),
    gameTypePlayerIconSize: settings.gameTypePlayerIconSize ?? globals.IMG_SIZE_MAX,
    gameTypeMessageMode: messageModes.find(known => known === mode) ?? messageModes[0],
    gameTypeTheme: settings.gameTypeTheme ?? '',
    gameTypeChatButton: settings.gameTypeChatButton ?? {},
    gameTypeAssignmentButton: settings.gameTypeAssignmentButton ?? {},
    gameTypeSwitchInbox: settings.gameTypeSwitchInbox ?? false,
    gameTypeHideCamera: settings.gameTypeHideCamera ?? false,
    gameTypeNoGps: settings.gameTypeNoGps ?? false,
    gameTypeOverlayImage: settings.gameTypeOverlayImage,
    gameTypeSendEndEmail: settings.gameTypeSendEndEmail ?? false,
    gameTypeBillingTag: settings.gameTypeBillingTag,
  };
}

/** The languages in which a text is still missing. */
export const incompleteLanguages = ({
  gameTypeLanguages,
  gameTypeName,
  gameTypeDescription,
  gameTypeLinks,
}: GameTypeValues): string[] =>
  gameTypeLanguages.filter(
    language =>
      !gameTypeName[language] ||
      !gameTypeDescription[language] ||
      gameTypeLinks.some(({ url, key }) => !url?.[language] || !key?.[language]),
  );

/**
 * The first language in which the name is too long: it may be another one than the author looks at. A name that is
 * stored already may stay.
 */
export const longNameIn = (
  { gameTypeLanguages, gameTypeName }: GameTypeValues,
  stored: GameTypeValues,
): string | undefined =>
  gameTypeLanguages.find(language => {
    const name = gameTypeName[language] ?? '';
    return name.length > mostLetters && name !== stored.gameTypeName[language];
  });

/** The ids of the icons, as they are once new ones have been sent. */
interface IconIds {
  gameTypeIconId?: string;
  gameTypePlayerIconId?: string;
}

/** The record that a save sends. The languages of the `stored` game type that the author can't see stay. */
export function recordOf(values: GameTypeValues, iconIds: IconIds, stored?: GameType): SentGameType {
  const { gameTypeName, gameTypeDescription, gameTypeLinks, gameTypePushToAll, ...others } = values;
  const { gameTypePublic, gameTypePublicUsers, ...settings } = others;
  const { gameTypeLanguages: languages, gameTypeChatButton, gameTypeAssignmentButton } = settings;
  const known = stored?.genericProperties.gameTypeLanguages ?? [];
  const unseen = known.filter(language => !globals.AVAILABLE_LANGUAGES.includes(language));
  // The languages keep their places: players begin with the first.
  const place = (language: string) => (known.includes(language) ? known.indexOf(language) : known.length);
  return {
    gameTypeName: writtenIn(languages, gameTypeName),
    gameTypeDescription: writtenIn(languages, gameTypeDescription),
    gameTypeLinks,
    gameTypePushToAll,
    gameTypePublic,
    gameTypePublicUsers: gameTypePublic && gameTypePublicUsers.length ? gameTypePublicUsers : undefined,
    genericProperties: {
      ...settings,
      gameTypeIconId: iconIds.gameTypeIconId,
      gameTypePlayerIconId: iconIds.gameTypePlayerIconId,
      gameTypeLanguages: unseen.length ? [...languages, ...unseen].sort((a, b) => place(a) - place(b)) : languages,
      gameTypeAccountCreation: 'admin' as const,
      gameTypeChatButton: writtenIn(languages, gameTypeChatButton),
      gameTypeAssignmentButton: writtenIn(languages, gameTypeAssignmentButton),
    },
  };
}
