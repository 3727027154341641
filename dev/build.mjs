// Makes build/: the host, the bridge script, the interface, and the two stand-ins. What is newer than its
// sources stays as it is.
import { existsSync, readdirSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { isMainThread } from 'node:worker_threads'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

const nodeTargets = [
  { entry: 'main/main.ts', file: 'build/main/main.cjs', format: 'cjs', sources: ['main', 'bridge'] },
  { entry: 'bridge/preload.ts', file: 'build/main/preload.cjs', format: 'cjs', sources: ['bridge'] },
  {
    entry: 'dev/backend/main.ts',
    file: 'build/dev/backend.mjs',
    format: 'esm',
    sources: ['dev', 'bridge', 'renderer/api'],
  },
  {
    entry: 'dev/desktop-shell/main.ts',
    file: 'build/dev/desktop-shell.cjs',
    format: 'cjs',
    sources: ['dev', 'bridge'],
  },
]

export async function build() {
  const { rolldown } = await import('rolldown')
  await Promise.all([
    ...nodeTargets.filter(isStale).map(async ({ entry, file, format }) => {
      const bundle = await rolldown({
        input: join(root, entry),
        platform: 'node',
        // The host ships as one file; the stand-ins find their packages in node_modules.
        external: file.startsWith('build/main/') ? ['electron'] : /^[^./]/,
        logLevel: 'warn',
      })
      await bundle.write({ file: join(root, file), format, codeSplitting: false, sourcemap: 'inline' })
      await bundle.close()
    }),
    isStale({
      file: 'build/renderer/index.html',
      sources: ['renderer', 'bridge', 'vite.config.ts', '.env', '.env.local'],
    }) &&
      import('vite').then(vite =>
        vite.build({ root: join(root, 'renderer'), configFile: join(root, 'vite.config.ts'), logLevel: 'warn' }),
      ),
  ])
}

function isStale({ file, sources }) {
  const made = join(root, file)
  return !existsSync(made) || sources.some(source => newest(join(root, source)) > statSync(made).mtimeMs)
}

function newest(path) {
  if (!existsSync(path)) return 0
  const { mtimeMs } = statSync(path)
  if (!statSync(path).isDirectory()) return mtimeMs
  return Math.max(mtimeMs, ...readdirSync(path).map(name => newest(join(path, name))))
}

if (isMainThread && process.argv[1] === fileURLToPath(import.meta.url)) await build()
