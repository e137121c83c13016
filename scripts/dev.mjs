// Like start, but every change of a file builds the client again or starts the server again.
import { spawn } from 'node:child_process';
import { forgetBuild } from './build.mjs';
import { setUp } from './setup.mjs';

await setUp();
forgetBuild();
for (const command of [
  'vite build --watch --mode development --logLevel warn',
  'tsx watch --clear-screen=false src/server.ts',
]) {
  spawn(command, { shell: true, stdio: 'inherit', env: { ...process.env, NODE_ENV: 'development', TZ: 'UTC' } });
}
