import { defineConfig } from 'vitest/config';

const shared = {
  env: { TZ: 'UTC' },
  testTimeout: 20_000,
  hookTimeout: 60_000,
  // Pages take their time where much else runs.
  expect: { poll: { timeout: 10_000 } },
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
          testTimeout: 60_000,
        },
      },
    ],
  },
});
