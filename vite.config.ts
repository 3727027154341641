import vue from '@vitejs/plugin-vue'
import { defineConfig, loadEnv, type Plugin } from 'vite'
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
  const env = loadEnv(mode, import.meta.dirname, 'POS_')
  return {
    root: 'renderer',
    base: './',
    plugins: [
      vue(),
      buildSettings({
        adminApiUrl: env.POS_ADMIN_API_URL ?? '',
        publicApiUrl: env.POS_PUBLIC_API_URL ?? '',
        imageHost: env.POS_IMAGE_HOST ?? '',
        requestTimeout: env.POS_REQUEST_TIMEOUT ?? '15000',
        mobilePagesUrl: env.POS_MOBILE_PAGES_URL ?? '',
      }),
    ],
    build: {
      outDir: '../build/renderer',
      emptyOutDir: true,
      target: 'chrome140',
      chunkSizeWarningLimit: 1500,
    },
  }
})
