import { oneFile } from '#allowances.ts';
import { withEach } from '#core/values.ts';
import { copyFromOutside } from '#platform/server/storage/copy-outside.ts';
import { isOpen } from '#platform/server/storage/file-storage.ts';
import { fileAddress, storage } from '#platform/server/storage/storage.ts';
import type { GameTypeExportFile } from './export-file.ts';

const atOnce = 8;

/** Fetches a file of another installation, unless it is here already, and gives its address here. */
async function bring(address: string, key: string): Promise<string> {
  if (!isOpen(key)) throw new Error('Nobody may see such a file.');
  // Some records also name the folder in which all files lie: it has no key.
  if (key && (await storage().length(key)) === undefined) await copyFromOutside(address, key, oneFile.brought);
  return fileAddress(key);
}

/**
 * Brings everything that players see and hear in a game from the installation that exported it. Gives the game with the
 * addresses that its files have here, and names those that couldn't be brought: they stay where they are.
 */
export async function bringFiles(game: GameTypeExportFile, from: string) {
  const found = new Set<string>();
  withEach(game, value => typeof value === 'string' && value.startsWith(`${from}/`) && found.add(value));

  const places = new Map<unknown, string>();
  const missing: string[] = [];
  const waiting = [...found];
  const bringNext = async () => {
    for (let address = waiting.pop(); address; address = waiting.pop()) {
      try {
        places.set(address, await bring(address, decodeURIComponent(address.slice(from.length + 1))));
      } catch {
        missing.push(address);
      }
    }
  };
  await Promise.all(Array.from({ length: atOnce }, bringNext));
  return { game: withEach(game, value => places.get(value) ?? value), missing };
}
