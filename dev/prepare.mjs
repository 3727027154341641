// Installs what the program needs and this machine lacks. It uses no packages, since it may be the first thing that
// runs in a fresh clone.
import { execFileSync } from 'node:child_process'
import { copyFileSync, existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { findChromium } from './desktop-shell/find-chromium.mjs'

const root = join(import.meta.dirname, '..')

const onPath = (...names) =>
  (process.env.PATH ?? '').split(delimiter).some(folder => names.some(name => existsSync(join(folder, name))))

/** Ubuntu and some of its relatives have Chromium only as a snap, which can't be used here. */
const isUbuntu = () =>
  existsSync('/etc/os-release') && /^ID(_LIKE)?=.*ubuntu/m.test(readFileSync('/etc/os-release', 'utf8'))

/** Debian's packages, each with a check whether it, or something that does as well, is there. */
const systemPackages = {
  chromium: () => Boolean(findChromium()) || !onPath('apt-get') || isUbuntu(),
  'fonts-noto-cjk': hasChineseFont,
  xvfb: () => onPath('Xvfb'),
  xdotool: () => onPath('xdotool'),
  cups: () => onPath('cupsd') || existsSync('/usr/sbin/cupsd'),
  'poppler-utils': () => onPath('pdftoppm'),
  openssl: () => onPath('openssl'),
}

export function prepare() {
  installPackages()
  if (process.platform === 'linux') installSystemPackages()
}

export function installPackages() {
  const lock = join(root, 'package-lock.json')
  const installed = join(root, 'node_modules/.installed-lock.json')
  if (existsSync(installed) && readFileSync(lock).equals(readFileSync(installed))) return
  const command = existsSync(join(root, 'node_modules')) ? 'install' : 'ci'
  // Where NODE_ENV says "production", npm would leave out what the program is built with.
  run('npm', command, '--include=dev', '--loglevel=error')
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

function hasChineseFont() {
  if (existsSync('/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc')) return true
  try {
    return execFileSync('fc-list', [':lang=zh-cn']).length > 0
  } catch {
    return false
  }
}

function run(program, ...args) {
  execFileSync(program, args, {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: process.platform === 'win32',
  })
}
