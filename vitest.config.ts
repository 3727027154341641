import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [vue()],
        test: {
          name: 'rules',
          include: ['{main,bridge,renderer,dev}/**/*.test.ts'],
        },
      },
      {
        // Each flow starts the program for itself, so files may run side by side.
        test: {
          name: 'flows',
          include: ['e2e/**/*.flow.ts'],
          globalSetup: 'e2e/build.ts',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 3,
          // After the rules: a window wants its machine for itself.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
