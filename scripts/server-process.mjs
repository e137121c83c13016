import { fileURLToPath } from 'node:url';

/** The built server, and how Node.js runs it. */
export const program = fileURLToPath(new URL('../dist/server.js', import.meta.url));

// Calls leave much garbage: with more room for it the engine tidies up half as often.
export const execArgv = ['--enable-source-maps', '--max-semi-space-size=32'];
