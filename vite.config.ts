import vue from '@vitejs/plugin-vue'
import { defineConfig, loadEnv, type Plugin } from 'vite'
import { settingsFrom } from './dev/settings.mjs'
import type { BuildSettings } from './renderer/core/settings'

/** Writes the build's settings beside the page; see renderer/core/settings.ts. */
function buildSettings(settings: BuildSettings): Plugin {
  const source = `globalThis.buildSettings = ${JSON.stringify(settings, null, 2)}\n`
  return {
    name: 'build-settings',
    configureServer(server) {
      server.middlewares.use('/settings.js', (_request, response) => {
        response.setHeader('Content-Type', 'text/javascript').end(source)
      })
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'settings.js', source })
    },
    transformIndexHtml: () => [{ tag: 'script', attrs: { src: './settings.js' }, injectTo: 'head' }],
  }
}

export default defineConfig(({ mode }) => {
  return {
    root: 'renderer',
    base: './',
    plugins: [vue(), buildSettings(settingsFrom(loadEnv(mode, import.meta.dirname, 'POS_')))],
    build: {
      outDir: '../build/renderer',
      emptyOutDir: true,
      target: 'chrome140',
      chunkSizeWarningLimit: 1500,
    },
  }
})
