import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
// Imported by its name, `parseEnv` would stop an old Node before prepare.mjs tells its user.
import util from 'node:util'

const root = join(import.meta.dirname, '..')

function envFile(name) {
  const path = join(root, name)
  return existsSync(path) ? util.parseEnv(readFileSync(path, 'utf8')) : {}
}

/**
 * The build's settings as the environment names them, else `.env.local`, else `.env`.
 * @returns {import('../renderer/core/settings').BuildSettings}
 */
export function readSettings() {
  const env = { ...envFile('.env'), ...envFile('.env.local'), ...process.env }
  return {
    adminApiUrl: env.POS_ADMIN_API_URL ?? '',
    publicApiUrl: env.POS_PUBLIC_API_URL ?? '',
    imageHost: env.POS_IMAGE_HOST ?? '',
    requestTimeout: env.POS_REQUEST_TIMEOUT ?? '15000',
    mobilePagesUrl: env.POS_MOBILE_PAGES_URL ?? '',
    websiteUrl: env.POS_WEBSITE_URL ?? '',
  }
}

/**
 * What the page loads before anything else; see renderer/core/settings.ts.
 * @param {Partial<import('../renderer/core/settings').BuildSettings>} settings
 */
export const settingsScript = settings => `globalThis.buildSettings = ${JSON.stringify(settings, null, 2)}\n`
