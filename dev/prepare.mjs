// Installs what the program needs and this machine lacks. It uses no packages, since it may be the first thing that
// runs in a fresh clone.
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync, existsSync, readFileSync, rmSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { findChromium } from './desktop-shell/find-chromium.mjs'

// `import.meta.dirname` came with Node 20.11.
if (!import.meta.dirname) {
  console.error(`This needs Node 22.12 or newer, from https://nodejs.org/. Here is ${process.version}.`)
  process.exit(1)
}

const root = join(import.meta.dirname, '..')
const inRoot = { cwd: root, stdio: ['ignore', 'inherit', 'inherit'] }

const onPath = (...names) =>
  (process.env.PATH ?? '').split(delimiter).some(folder => names.some(name => existsSync(join(folder, name))))

/** Ubuntu and some of its relatives have Chromium only as a snap, which can't be used here. */
const isUbuntu = () =>
  existsSync('/etc/os-release') && /^ID(_LIKE)?=.*ubuntu/m.test(readFileSync('/etc/os-release', 'utf8'))

/** Debian's packages, each with a check whether it, or something that does as well, is there. */
const systemPackages = {
  chromium: () => Boolean(findChromium()) || !onPath('apt-get') || isUbuntu(),
  'fonts-noto-cjk': hasNotoFont,
  xvfb: () => onPath('Xvfb'),
  xdotool: () => onPath('xdotool'),
  cups: () => onPath('cupsd') || existsSync('/usr/sbin/cupsd'),
  'poppler-utils': () => onPath('pdftoppm'),
  openssl: () => onPath('openssl'),
}

export async function prepare() {
  await installPackages()
  if (process.platform === 'linux') installSystemPackages()
}

export async function installPackages() {
  const lock = join(root, 'package-lock.json')
  const installed = join(root, 'node_modules/.installed-lock.json')
  // npm writes its own list last. Without it an installation was broken off, and everything is installed anew.
  const list = join(root, 'node_modules/.package-lock.json')
  const isWhole = existsSync(list)
  if (isWhole && existsSync(installed) && readFileSync(lock).equals(readFileSync(installed))) return
  // Where NODE_ENV says "production", npm would leave out what the program is built with.
  const args = [isWhole ? 'install' : 'ci', '--include=dev', '--loglevel=error']
  // Windows starts npm only through a shell, to which the arguments go as part of the command.
  const npm =
    process.platform === 'win32'
      ? spawn(`npm ${args.join(' ')}`, { ...inRoot, shell: true })
      : spawn('npm', args, inRoot)
  // After Ctrl + C npm would go on for a while, and take back what the next start installs meanwhile.
  const end = () => {
    npm.kill('SIGKILL')
    // It is still there if newer packages were to replace those of before.
    rmSync(list, { force: true })
  }
  const endings = ['SIGINT', 'SIGTERM', 'SIGHUP', 'exit']
  for (const ending of endings) process.on(ending, end)
  const [code] = await once(npm, 'exit')
  for (const ending of endings) process.off(ending, end)
  // npm has said why.
  if (code !== 0) process.exit(1)
  copyFileSync(lock, installed)
}

/**
 * For windows without Electron: Playwright downloads its own Chromium if neither the machine nor its packages have one.
 * Why that fails it says itself, and the window that then doesn't open says what to do.
 */
export async function prepareChromium() {
  if (process.platform !== 'linux' || findChromium()) return
  const { chromium } = await import('playwright-core')
  const path = chromium.executablePath()
  if (!existsSync(path)) {
    const libraries = canInstall() ? ['--with-deps'] : []
    try {
      run(process.execPath, 'node_modules/playwright-core/cli.js', 'install', '--no-shell', ...libraries, 'chromium')
    } catch {
      return
    }
  }
  process.env.CHROMIUM_PATH = path
}

const asRoot = process.getuid?.() === 0 ? [] : ['sudo']
const canInstall = () => onPath('apt-get') && onPath(asRoot[0] ?? 'apt-get')

function installSystemPackages() {
  const missing = Object.keys(systemPackages).filter(name => !systemPackages[name]())
  if (missing.length === 0) return
  if (canInstall()) {
    const aptGet = [...asRoot, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', '--quiet']
    try {
      run(...aptGet, 'update')
      run(...aptGet, 'install', '--yes', '--no-install-recommends', ...missing)
      return
    } catch {
      // The user may have no right to install, or no network. In Electron the program starts without these packages.
    }
  }
  console.error(`Please install what Debian calls ${missing.join(', ')}.`)
}

/** The flows measure texts in this font. Those of WenQuanYi, which Playwright installs, are wider. */
function hasNotoFont() {
  if (existsSync('/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc')) return true
  try {
    return execFileSync('fc-list', ['Noto Sans CJK SC']).length > 0
  } catch {
    return false
  }
}

function run(program, ...args) {
  execFileSync(program, args, inRoot)
}
