import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

interface Modules {
  getModuleInfo(id: string): { importers: readonly string[] } | null;
}

/** Whether the players' pages use a module and others too: these needn't load what is the players' alone. */
function isForEverybody(id: string, modules: Modules): boolean {
  const users = new Set([id]);
  for (const user of users) for (const importer of modules.getModuleInfo(user)?.importers ?? []) users.add(importer);
  const isUsedIn = (folders: RegExp) => [...users].some(user => folders.test(user));
  return isUsedIn(/src[\\/]player[\\/]/) && isUsedIn(/src[\\/](account|admin|gameleader)[\\/]/);
}

export default defineConfig({
  plugins: [react()],
  build: {
    outDir: 'dist/client',
    // Old files stay for pages that are still open; scripts/build.mjs removes them after some days.
    emptyOutDir: false,
    // The map library alone is larger than the default limit.
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      output: {
        // A few files rather than a hundred small ones: on a thin connection each costs a way there and back. What
        // stands first in this list takes first.
        codeSplitting: {
          groups: [
            // Changes seldom: a phone that comes back after an update has it already.
            {
              name: 'foundation',
              test: /node_modules[\\/](react|react-dom|scheduler|mobx|mobx-react-lite|immer)[\\/]/,
            },
            { name: 'start', tags: ['$initial'] },
            { name: (id, modules) => (isForEverybody(id, modules) ? 'common' : null), debugName: 'common' },
            // The players' way into a game, and all of their pages within it.
            { name: 'door', test: /src[\\/]player[\\/](login|onboarding)[\\/]/ },
            { name: 'play', test: /src[\\/]player[\\/]/ },
          ],
        },
      },
    },
  },
});
