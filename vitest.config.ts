import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

// With "production", tests of the interface couldn't import Node's own modules.
process.env.NODE_ENV = 'test'

// From Node 25 on, Node has a localStorage of its own, which would hide the page's.
const withoutStorage = ['--no-experimental-webstorage'].filter(flag => process.allowedNodeEnvironmentFlags.has(flag))

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [vue()],
        test: {
          name: 'rules',
          include: ['{main,bridge,renderer,dev}/**/*.test.ts'],
          execArgv: withoutStorage,
          // Long, since a busy machine is no fault.
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 10_000 } },
        },
      },
      {
        // Each flow starts the program for itself, so files may run side by side.
        test: {
          name: 'flows',
          include: ['e2e/**/*.flow.ts'],
          globalSetup: 'e2e/build.ts',
          // Only ends what hangs: whatever a flow waits for has a minute, however busy the machine is.
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 60_000 } },
          maxWorkers: '75%',
          isolate: false,
          // Flows run after the rules, since their windows need the machine for themselves.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
