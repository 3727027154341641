import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'
import { readSettings, settingsScript } from './dev/settings.mjs'

/** Writes the build's settings beside the page; see renderer/core/settings.ts. */
function buildSettings(): Plugin {
  const source = settingsScript(readSettings())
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

/** What PDF files need and rarely bring along: Chinese character maps, common fonts, decoders of scans. */
function pdfResources(): Plugin {
  const folder = join(import.meta.dirname, 'node_modules/pdfjs-dist')
  const files = ['cmaps', 'standard_fonts', 'wasm', 'iccs'].flatMap(kind =>
    readdirSync(join(folder, kind)).map(name => `${kind}/${name}`),
  )
  return {
    name: 'pdf-resources',
    configureServer(server) {
      server.middlewares.use('/pdf/', (request, response, next) => {
        const file = files.find(file => request.url === `/${file}`)
        if (file) response.end(readFileSync(join(folder, file)))
        else next()
      })
    },
    generateBundle() {
      for (const file of files) {
        this.emitFile({ type: 'asset', fileName: `pdf/${file}`, source: readFileSync(join(folder, file)) })
      }
    },
  }
}

export default defineConfig({
  root: 'renderer',
  base: './',
  // In tests Vue's compiler keeps comments. With a comment beside its root element a component has two roots, and loses
  // the class that its parent gives it.
  plugins: [vue({ template: { compilerOptions: { comments: false } } }), buildSettings(), pdfResources()],
  build: {
    outDir: '../build/renderer',
    emptyOutDir: true,
    target: 'chrome140',
    chunkSizeWarningLimit: 1500,
  },
})
