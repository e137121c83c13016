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
        // Changes seldom: a phone that comes back after an update has it already.
        codeSplitting: {
          groups: [
            {
              name: 'foundation',
              test: /node_modules[\\/](react|react-dom|scheduler|mobx|mobx-react-lite|immer)[\\/]/,
            },
          ],
        },
      },
    },
  },
});
