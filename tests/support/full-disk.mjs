import fs from 'node:fs';

// Loaded before a server: its disk is full as long as the file named in FULL_DISK exists, and a file beside it that ends in
// ".fault" is a fault that nobody expected.
const fault = `${process.env.FULL_DISK}.fault`;
const watch = () => {
  if (!fs.existsSync(fault)) return;
  fs.rmSync(fault);
  throw new Error('Nobody expected this');
};
// The starter loads this, too, and has nobody to tell.
if (process.send) setInterval(watch, 50).unref();

const { writeSync } = fs;
fs.writeSync = (/** @type {[number, any]} */ ...args) => {
  if (!fs.existsSync(process.env.FULL_DISK ?? '')) return writeSync(...args);
  throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
};
