import { defineConfig } from 'vitest/config';

const shared = {
  env: { TZ: 'UTC' },
  // Long enough for a slow machine that does much else: what hangs fails all the same.
  testTimeout: 60_000,
  hookTimeout: 120_000,
  expect: { poll: { timeout: 20_000 } },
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
          testTimeout: 180_000,
        },
      },
    ],
  },
});
