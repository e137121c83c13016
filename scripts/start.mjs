import { setUp } from './setup.mjs';

setUp();
const { buildIfChanged } = await import('./build.mjs');
buildIfChanged();

// The server runs in this process: signals and the exit code need no passing on.
process.env.NODE_ENV ??= 'production';
process.env.TZ = 'UTC';
process.setSourceMapsEnabled(true);
await import(new URL('../dist/server.js', import.meta.url).href);
