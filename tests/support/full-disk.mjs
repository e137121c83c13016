import fs from 'node:fs';

// Loaded before a server: its disk is full as long as the file named in FULL_DISK exists.
const { writeSync } = fs;
fs.writeSync = (/** @type {[number, any]} */ ...args) => {
  if (!fs.existsSync(process.env.FULL_DISK ?? '')) return writeSync(...args);
  throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
};
