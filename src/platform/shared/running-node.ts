import { AsyncLocalStorage } from 'node:async_hooks';
import { installCarrier, type Running } from './running.ts';

const storage = new AsyncLocalStorage<Running>();

/** In Node.js many calls, jobs and clients run side by side: each keeps its own binding through every `await`. */
installCarrier({
  run: (running, work) => storage.run(running, work),
  current: () => storage.getStore(),
});
