import type { PublicSettings } from '#core/settings.ts';
import type { ThemeFields } from '#core/theme.ts';

type Theme = Pick<ThemeFields, 'name' | 'uiVersion'> & { _id: string };

/** What is read of a group to send its players on their way. */
export interface PlayersGroup {
  _id: string;
  groupLanguages?: readonly string[];
  game?: { genericProperties?: { gameTypeTheme?: string } };
}

interface Icon {
  url: string;
  size?: [number, number];
  gameTypeIds?: string[];
}

export interface Notice {
  kind: 'error' | 'warning' | 'success' | 'info';
  message: string;
  /** What the notice's own content reads: its link, its theme, how long it stays. */
  options: Record<string, unknown>;
}

/** What the utility objects use of the running client; it gives them to `provideSurroundings` at its start. */
export interface Surroundings {
  readonly settings: PublicSettings;

  /** The open page's route name, once the router knows it. */
  readonly page: string | undefined;
  go(page: string, parameters?: Record<string, string>): void;
  notify(notice: Notice): void;

  /** The customer's partition of the logged-in user; nothing for the operator's staff. */
  readonly partition: string | undefined;
  readonly adminLanguage: string | undefined;
  /** This phone's team. Kept for the whole login, like the accepted disclaimer. */
  activeTeam: string | undefined;
  readonly disclaimerAccepted: boolean;

  /** Documents of the replica, observed. */
  readonly replica: {
    team(id: string): { teamLanguage?: string } | undefined;
    icon(id: string): Icon | undefined;
    themes(): readonly Theme[];
    gameTypes(): readonly { archived?: boolean; genericProperties?: { gameTypeTheme?: string } }[];
    /** Waits until the themes of the subscription have come. */
    themesLoaded(): Promise<void>;
  };

  readonly operations: {
    getUserRoles(): Promise<{ roles: readonly string[]; isScoped: boolean }>;
    getGroupForUser(): Promise<PlayersGroup | null | undefined>;
    getGroupForHost(): Promise<string | null | undefined>;
    getTheme(id: string): Promise<Theme | null | undefined>;
    validateActiveTeam(teamId: string, groupId: string): Promise<boolean>;
    getPublicSettingsKey(query: EditionQuery): Promise<unknown>;
    checkIconAlreadyPresent(
      gameTypeId: string,
      fileName: string,
    ): Promise<(Icon & { _id: string }) | false | null | undefined>;
  };

  /** Stores a picture and gives its public address. */
  uploadIcon(file: File, context: { folder?: string }): Promise<string>;
  /** Adds an icon's record and gives its id. */
  insertIcon(icon: Icon): Promise<string>;
}

/** Asks for a setting of one edition: by customer, edition key or the page's address. */
export interface EditionQuery {
  key: string;
  group?: string;
  customApp?: string;
  searchDomain?: { host: string; origin: string };
}

let provided: Surroundings | undefined;

export function provideSurroundings(surroundings: Surroundings | undefined): void {
  provided = surroundings;
}

export function surroundings(): Surroundings {
  if (!provided) throw new Error('No client runs here.');
  return provided;
}
