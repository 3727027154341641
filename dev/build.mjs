// Makes build/: the host, the bridge script, the interface, and the two stand-ins. Files that are newer than their
// sources are kept.
import { cpSync, existsSync, readdirSync, renameSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { installPackages } from './prepare.mjs'
import { readSettings, settingsScript } from './settings.mjs'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

/** The name of a package, as opposed to a path, which may begin with a drive on Windows. */
export const isPackage = /^[^./](?!:[/\\])/

const scripts = [
  { entry: 'main/main.ts', file: 'build/main/main.cjs', format: 'cjs', sources: ['main', 'bridge'] },
  { entry: 'bridge/preload.ts', file: 'build/main/preload.cjs', format: 'cjs', sources: ['bridge'] },
  {
    entry: 'dev/backend/main.ts',
    file: 'build/dev/backend.mjs',
    format: 'esm',
    sources: ['dev/backend', 'bridge', 'renderer'],
  },
  {
    entry: 'dev/desktop-shell/main.ts',
    file: 'build/dev/desktop-shell.cjs',
    format: 'cjs',
    sources: ['dev/desktop-shell'],
  },
]
const interfaceSources = ['renderer', 'bridge', 'vite.config.ts']
/** Sources of everything: they decide how files are built, and from which packages. */
const everybodysSources = ['dev/build.mjs', 'package-lock.json']

export async function build() {
  const stale = scripts.filter(({ file, sources }) => isStale(file, sources))
  await Promise.all([
    ...stale.map(buildScript),
    isStale('build/renderer/index.html', interfaceSources) && buildInterface(),
  ])
}

async function buildScript({ entry, file, format }) {
  const startedAt = new Date()
  const { rolldown } = await import('rolldown')
  const bundle = await rolldown({
    input: join(root, entry),
    platform: 'node',
    // The host ships as one file; the stand-ins find their packages in node_modules.
    external: file.startsWith('build/main/') ? ['electron'] : isPackage,
    logLevel: 'warn',
  })
  await bundle.write({ file: join(root, file), format, codeSplitting: false, sourcemap: 'inline' })
  await bundle.close()
  dateBack(join(root, file), startedAt)
}

/**
 * Builds beside the old interface and then replaces it, so that a program that starts meanwhile finds a complete one.
 */
async function buildInterface() {
  const startedAt = new Date()
  const vite = await import('vite')
  const outDir = join(root, `build/renderer-${process.pid}`)
  // In a test run NODE_ENV is "test", with which Vite would take Vue's development build.
  const { NODE_ENV } = process.env
  process.env.NODE_ENV = 'production'
  try {
    await vite.build({
      root: join(root, 'renderer'),
      configFile: join(root, 'vite.config.ts'),
      logLevel: 'warn',
      build: { outDir },
    })
    dateBack(join(outDir, 'index.html'), startedAt)
    rmSync(join(root, 'build/renderer'), { recursive: true, force: true })
    renameSync(outDir, join(root, 'build/renderer'))
  } finally {
    if (NODE_ENV === undefined) delete process.env.NODE_ENV
    else process.env.NODE_ENV = NODE_ENV
    rmSync(outDir, { recursive: true, force: true })
  }
}

/** Dates the file back to when its build began: sources that were changed since then are newer. */
const dateBack = (file, startedAt) => utimesSync(file, startedAt, startedAt)

function isStale(file, sources) {
  const made = join(root, file)
  return (
    !existsSync(made) ||
    [...sources, ...everybodysSources].some(source => newest(join(root, source)) > statSync(made).mtimeMs)
  )
}

function newest(path) {
  if (!existsSync(path) || path.endsWith('.test.ts')) return 0
  const { mtimeMs } = statSync(path)
  if (!statSync(path).isDirectory()) return mtimeMs
  return Math.max(mtimeMs, ...readdirSync(path).map(name => newest(join(path, name))))
}

/**
 * Copies the built program into a folder, where it talks to the back-end that the settings name.
 * @param {string} folder
 * @param {Partial<import('../renderer/core/settings').BuildSettings>} settings
 */
export function copyProgram(folder, settings) {
  for (const part of ['package.json', 'resources', 'build/main', 'build/renderer'])
    cpSync(join(root, part), join(folder, part), { recursive: true })
  writeFileSync(join(folder, 'build/renderer/settings.js'), settingsScript(settings))
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await installPackages()
  await build()
  // The settings may have changed even if the interface hasn't.
  writeFileSync(join(root, 'build/renderer/settings.js'), settingsScript(readSettings()))
}
