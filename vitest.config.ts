import { defineConfig } from 'vitest/config';

const shared = {
  env: { TZ: 'UTC' },
  // These end only what hangs. Tests wait for what has to come, and a slow machine that does much else gets its time.
  testTimeout: 180_000,
  hookTimeout: 300_000,
  expect: { poll: { timeout: 60_000 } },
};

export default defineConfig({
  test: {
    globalSetup: 'tests/support/temporary-files.ts',
    slowTestThreshold: 5_000,
    projects: [
      { test: { ...shared, name: 'unit', include: ['src/**/*.test.{ts,tsx}'] } },
      {
        test: {
          ...shared,
          name: 'journeys',
          include: ['tests/**/*.test.ts'],
          globalSetup: 'tests/support/build.ts',
          testTimeout: 600_000,
        },
      },
    ],
  },
});
