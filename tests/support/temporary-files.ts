import { chmodSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** The temporary files of a run stand in one folder that goes with it: test processes are ended without a last word. */
export default function gatherTemporaryFiles() {
  const folder = mkdtempSync(join(tmpdir(), 'test-run-'));
  // PostgreSQL writes here as another user.
  chmodSync(folder, 0o1777);
  process.env.TMPDIR = folder;
  process.on('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
}
