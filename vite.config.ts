import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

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
            // What players' pages share with all others.
            { name: 'common', test: /src[\\/](core(?![\\/]i18n)|platform[\\/]client)[\\/]/, minShareCount: 2 },
            // The players' way into a game, and all of their pages within it.
            { name: 'door', test: /src[\\/]player[\\/](login|onboarding)[\\/]/ },
            { name: 'play', test: /src[\\/]player[\\/]/ },
          ],
        },
      },
    },
  },
});
