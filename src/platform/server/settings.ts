import { existsSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { Failure } from '#platform/shared/failures.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { log } from './log.ts';
import type { ServerSettings } from './server.ts';

/** How this server runs, beside what the application's own settings say. */
export interface Deployment {
  settings: ServerSettings;
  /** The address of a PostgreSQL server. Without it the database is embedded, with its files in the data folder. */
  databaseUrl?: string;
  data: string;
  host: string;
  port: number;
}

/** Reads the environment and the settings file. Without any of them everything local works. */
export function readDeployment(env: NodeJS.ProcessEnv): Deployment {
  const { DATABASE_URL, DATA = 'data' } = env;
  const HOST = env.HOST || '0.0.0.0';
  const PORT = env.PORT || '3000';
  for (const name of Object.keys(env)) {
    if (name.startsWith('DATABASE') && name !== 'DATABASE_URL')
      log(`The variable ${name} is unknown, and has no effect: DATABASE_URL leads to a database`);
  }
  if (!DATA) {
    const [records, standard] = [resolve(''), resolve('data')];
    throw new Failure(
      'settings',
      `DATA names no folder. A server that started so before has its records in ${records}: write DATA=${records} to go on with them. Without that line they stand in ${standard}`,
    );
  }
  const port = Number(PORT);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) throw new Failure('settings', `PORT is no port: ${PORT}`);
  return { settings: readSettings(env), databaseUrl: DATABASE_URL || undefined, data: DATA, host: HOST, port };
}

const standardFile = 'settings.json';

function readText(file: string): string {
  try {
    return readFileSync(file, 'utf8');
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    const why = code === 'EACCES' ? 'the user of this server may not read it' : message;
    throw new Failure('settings', `The settings in ${resolve(file)} can't be read: ${why}`);
  }
}

function readSettings({ SETTINGS_JSON, SETTINGS }: NodeJS.ProcessEnv): ServerSettings {
  const file = SETTINGS || standardFile;
  const text = SETTINGS_JSON || (SETTINGS || existsSync(standardFile) ? readText(file) : '{}');
  const source = SETTINGS_JSON ? 'SETTINGS_JSON' : file;
  let settings: unknown;
  try {
    // Some editors put an invisible mark first.
    settings = JSON.parse(text.replace(/^\uFEFF/, ''));
  } catch {
    // The parser's own message quotes the text, which holds secrets.
    throw new Failure('settings', `${source} is not valid JSON`);
  }
  const { public: shown = {}, private: hidden = {}, ...others } = isRecord(settings) ? settings : { settings };
  if (!isRecord(shown) || !isRecord(hidden) || Object.keys(others).length) {
    throw new Failure(
      'settings',
      `${source} must hold one object with the parts "public" and "private", and nothing beside them`,
    );
  }
  return { public: shown, private: hidden };
}
