import { z } from 'zod';
import { Failure } from '#platform/shared/failures.ts';
import { isId } from '#platform/shared/ids.ts';
import { refuseTooDeep } from '#platform/shared/operation.ts';
import { write } from '#platform/shared/wire.ts';
import type { Icon } from '../office/icons.ts';
import type { Theme } from '../office/themes.ts';
import type { ARItem } from '../office/trackers.ts';
import { isActionKind } from './action-kinds.ts';
import { settingsSchema } from './action-settings.ts';
import type { Action } from './actions.ts';
import { refuseTooLarge } from './game-size.ts';
import type { GameType } from './game-types.ts';
import type { Property } from './properties.ts';
import { type Trigger, triggerKinds } from './triggers.ts';

/** A whole game in one file: what it consists of, its look and its icons, under their own ids. */
export interface GameTypeExportFile {
  gameType: GameType;
  gameTypeProperties: Property[];
  gameTypeEvents: Trigger[];
  gameTypeEventActions: Action[];
  theme?: Theme;
  icons: Icon[];
  /** The trackers to which the game's AR overlays are anchored. Older exports have none. */
  trackers?: ARItem[];
  /** The address below which lie the files that the game names, each by its full address. Older exports don't tell. */
  files?: string;
}

const id = z.string().refine(isId, 'is no id');
const texts = z.record(z.string(), z.string());
const element = { _id: id, gameTypeId: id, created: z.number(), lastUpdated: z.number(), version: z.number() };

// The fields on which play and editors rely; whatever else the records hold comes along.
const schema = z.looseObject({
  gameType: z.looseObject({
    _id: id,
    gameTypeName: texts,
    genericProperties: z.looseObject({ gameTypeLanguages: z.array(z.string()).optional() }),
    version: z.number(),
  }),
  gameTypeProperties: z.array(
    z.looseObject({
      ...element,
      propertyName: texts,
      propertyType: z.enum(['number', 'boolean', 'string']),
      propertyAppliesTo: z.enum(['player', 'game']),
      genericProperties: z.looseObject({}),
    }),
  ),
  gameTypeEvents: z.array(
    z.looseObject({
      ...element,
      eventType: z.enum(triggerKinds),
      eventName: texts,
      genericProperties: z.looseObject({ eventQuizModeProperties: z.array(z.string()).optional() }),
    }),
  ),
  gameTypeEventActions: z.array(
    z.looseObject({
      ...element,
      gameTypeEventId: id,
      actionType: z.string().refine(isActionKind, 'is no kind of action'),
      genericProperties: settingsSchema,
      seq: z.number(),
      nextActions: z.looseObject({ default: z.string().nullish() }),
    }),
  ),
  theme: z.looseObject({ _id: id, name: z.string() }).optional(),
  icons: z.array(z.looseObject({ _id: id, url: z.string() })).optional(),
  trackers: z.array(z.looseObject({ _id: id, name: z.string(), trackerImage: z.string() })).optional(),
  files: z.url().optional(),
});

/** Other programs write dates and numbers as tagged records. */
function untag(_key: string, value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const [[tag, content] = [], ...others] = Object.entries(value);
  if (others.length || !tag) return value;
  if (tag === '$date') return new Date(content);
  if (tag === '$oid') return content;
  return tag === '$numberInt' || tag === '$numberLong' || tag === '$numberDouble' ? Number(content) : value;
}

export const writeExportFile = (file: GameTypeExportFile): string => write(file);

const isFilled = (value: unknown) => Array.isArray(value) && value.length > 0;
const refuse = (why = '') => new Failure(403, `Invalid import file${why}`);

/** Reads an exported game and makes sure that it is whole: nothing of a damaged one may be stored. */
export function readExportFile(text: string): GameTypeExportFile {
  let file: Partial<Record<keyof GameTypeExportFile, unknown>> | null;
  try {
    file = JSON.parse(text, untag);
  } catch {
    throw refuse(' - it is no JSON');
  }
  refuseTooDeep(file);
  const { gameTypeProperties, gameTypeEvents, gameTypeEventActions } = file ?? {};
  // A tour may go without scores, but no game without triggers and actions.
  const isWhole = Array.isArray(gameTypeProperties) && [gameTypeEvents, gameTypeEventActions].every(isFilled);
  if (!file?.gameType || !isWhole) throw refuse();
  const countOf = (list: unknown) => (list as readonly unknown[]).length;
  refuseTooLarge({ triggers: countOf(gameTypeEvents), actions: countOf(gameTypeEventActions) });

  const { data, error } = schema.safeParse(file);
  const [first] = error?.issues ?? [];
  if (!data) throw refuse(` - ${first?.path.join('.')}: ${first?.message}`);
  // Fields that the schema doesn't name have come along.
  return wholeGame({ icons: [], ...data } as unknown as GameTypeExportFile);
}

function wholeGame(file: GameTypeExportFile): GameTypeExportFile {
  for (const name of ['gameTypeProperties', 'gameTypeEvents', 'gameTypeEventActions', 'icons', 'trackers'] as const) {
    const ids = new Set<string>();
    for (const record of file[name] ?? []) {
      if (ids.has(record._id)) throw refuse(` - ${name}: ${record._id} stands there twice`);
      ids.add(record._id);
      if ('gameTypeId' in record && record.gameTypeId !== file.gameType._id) {
        throw refuse(` - ${name}: ${record._id} belongs to another game`);
      }
    }
  }
  return file;
}
