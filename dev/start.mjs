// Starts the program on this machine, and a stand-in for its back-end unless a real one is named.
//   --dev                       the interface from a development server: changes show at once
//   --remote-debugging-port=N   lets other programs attach to the window
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { release, tmpdir } from 'node:os'
import { join } from 'node:path'
import { build, copyProgram, root } from './build.mjs'
import { prepare, prepareChromium } from './prepare.mjs'
import { readSettings } from './settings.mjs'
import { startVirtualDisplay } from './virtual-display.mjs'

const development = process.argv.includes('--dev')
const switches = process.argv.slice(2).filter(argument => argument !== '--dev')
const toBeAttached = switches.some(argument => argument.startsWith('--remote-debugging-port'))
const hasDisplay = process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

let stop = () => process.exit()
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => stop())
// Ending npm ends only the shell between npm and this process, so the parent is watched.
const starter = process.ppid
if (process.env.npm_lifecycle_event) setInterval(() => process.ppid === starter || stop(), 500).unref()

await prepare()
await build()

const settings = readSettings()
settings.adminApiUrl ||= await startBackend()

if (hasDisplay || toBeAttached) await openWindow()
else console.log(`\nThere is no display here. Open ${await servePage()} in any browser.`)

/** Starts the stand-in back-end in this process, unless that of another start is running. */
async function startBackend() {
  // The stand-in's shops are in China, so it runs in their time zone.
  process.env.TZ = 'Asia/Shanghai'
  const usual = 'http://127.0.0.1:5860/adminapi/'
  // A start that was stopped with Ctrl + Z takes connections and never answers.
  const running = await fetch(`${usual}laundry/health`, { signal: AbortSignal.timeout(3000) }).then(
    answer => answer.ok,
    () => false,
  )
  if (running) {
    console.log(`Using the back-end at ${usual}`)
    return usual
  }
  const port = await freePort(5860)
  process.env.BACKEND_PORT = String(port)
  await import('../build/dev/backend.mjs')
  return `http://127.0.0.1:${port}/adminapi/`
}

function freePort(wanted) {
  return new Promise(resolve => {
    const server = createServer()
    server.once('error', () => resolve(freePort(0)))
    server.listen(wanted, '127.0.0.1', () => {
      const { port } = server.address()
      server.close(() => resolve(port))
    })
  })
}

/** Serves the interface by itself and returns its address. */
async function servePage() {
  const vite = await import('vite')
  if (development) {
    process.env.POS_ADMIN_API_URL = settings.adminApiUrl
    // In "production" there is no hot reload.
    process.env.NODE_ENV = 'development'
    const server = await vite.createServer({ configFile: join(root, 'vite.config.ts'), root: join(root, 'renderer') })
    await server.listen()
    return server.resolvedUrls.local[0]
  }
  const program = startedProgram()
  const server = await vite.preview({ configFile: false, root: program, build: { outDir: 'build/renderer' } })
  return server.resolvedUrls.local[0]
}

/** A copy of the program for each start, since another start may name another back-end meanwhile. */
function startedProgram() {
  const folder = mkdtempSync(join(tmpdir(), 'started-'))
  process.on('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
  copyProgram(folder, settings)
  return folder
}

async function openWindow() {
  const needed = await electronSwitches()
  if (!needed) {
    await prepareChromium()
    process.env.ELECTRON_OVERRIDE_DIST_PATH = join(root, 'dev/desktop-shell')
  }
  const env = { ...process.env }
  if (!hasDisplay) env.DISPLAY = (await startVirtualDisplay({ width: 1440, height: 900 })).name
  if (development) env.POS_PAGE_URL = await servePage()
  // Starts Electron's program itself: on Windows, ending the command around it would leave the window open.
  const { default: electron } = await import('electron')
  const program = spawn(String(electron), [startedProgram(), ...switches, ...(needed ?? [])], { stdio: 'inherit', env })
  stop = () => program.kill()
  program.once('exit', code => process.exit(code ?? 1))
}

/**
 * The switches that Electron's own binary needs to run here, or undefined if it doesn't run. Only Linux has a stand-in
 * for it. On other systems Electron's package downloads it, or says why it can't.
 */
async function electronSwitches() {
  if (process.platform !== 'linux') return []
  // Another user or system may need others. That it doesn't run isn't kept: the network may be better next time.
  const kept = join(root, `node_modules/electron/switches-${process.getuid()}-${release()}.json`)
  if (existsSync(kept)) return JSON.parse(readFileSync(kept, 'utf8'))
  const found = await tryElectron()
  if (found) writeFileSync(kept, JSON.stringify(found))
  return found
}

async function tryElectron() {
  const electron = join(root, 'node_modules/electron')
  const source = process.env.ELECTRON_MIRROR || 'https://github.com'
  const isReached = () => fetch(source, { method: 'HEAD', signal: AbortSignal.timeout(3000) }).catch(() => null)
  if (!existsSync(join(electron, 'dist')) && !(await isReached())) return undefined
  const runs = (command, stdio) => spawnSync(process.execPath, command, { cwd: electron, stdio }).status === 0
  // Downloads the binary first if it is missing.
  if (!runs(['index.js'], 'inherit')) return undefined
  if (runs(['cli.js', '--version'], 'ignore')) return []
  // Electron can't have its sandbox if root starts it, nor on Ubuntu since 23.10.
  return runs(['cli.js', '--no-sandbox', '--version'], 'inherit') ? ['--no-sandbox'] : undefined
}
