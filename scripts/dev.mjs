// Like start, but client and server are built again, and the server starts again, whenever a file changes.
import { spawn } from 'node:child_process';
import { setUp } from './setup.mjs';

setUp();
const commands = [
  'vite build --watch --mode development --logLevel warn',
  'tsx watch --clear-screen=false src/server.ts',
];
for (const command of commands)
  spawn(command, { shell: true, stdio: 'inherit', env: { ...process.env, TZ: 'UTC', NODE_ENV: 'development' } });
