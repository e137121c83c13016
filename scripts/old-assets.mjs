import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const weekOfOldPages = 7 * 24 * 60 * 60 * 1000;

/**
 * Pages that were opened before an update still ask for the parts that they load later. The week of a file begins with the
 * build that no longer has it, however old it is by then.
 * @param {string} folder
 * @param {Set<string>} built names of the build's files, without those of their compressed forms
 */
export function removeOldAssets(folder, built, now = Date.now()) {
  const record = join(folder, '../../replaced.json');
  const before = read(record);
  /** @type {typeof before} */
  const replaced = {};
  for (const name of readdirSync(folder)) {
    if (built.has(name.replace(/\.(gz|br)$/, ''))) continue;
    const since = before[name] ?? now;
    if (now - since > weekOfOldPages) rmSync(join(folder, name));
    else replaced[name] = since;
  }
  writeFileSync(record, JSON.stringify(replaced));
}

/** When each file was replaced. Without a record that can be read all stay for another week. */
function read(/** @type {string} */ record) {
  try {
    return /** @type {Record<string, number>} */ (JSON.parse(readFileSync(record, 'utf8')));
  } catch {
    return {};
  }
}
