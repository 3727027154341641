import { win32 } from 'node:path'
import type { UpdateRelease } from '../../bridge/desktop-api'
import { isObject } from '../is-object'

// Checks of the program's own version, and of a release that is to be installed.

export const maximumInstallerSize = 1024 ** 3

const semanticVersion = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)(?:[-+][0-9A-Za-z.-]+)?$/
/** Unlike the program's own version, a release's may have leading zeros. */
const releaseVersion = /^\d+\.\d+\.\d+(?:[-+][0-9A-Za-z.-]+)?$/

/** The number by which releases are ordered: 1.2.3 is 10203. */
export function deriveVersionCode(version: string): number {
  const parts = semanticVersion.exec(version.trim())
  if (!parts) throw new Error('客户端版本号不是有效的语义化版本')
  const [major = 0, minor = 0, patch = 0] = parts.slice(1, 4).map(Number)
  if (minor > 99 || patch > 99) throw new Error('客户端次版本号和修订号不能超过 99')
  const code = major * 10000 + minor * 100 + patch
  if (code === 0 || !Number.isSafeInteger(code)) throw new Error('客户端内部构建号无效')
  return code
}

export function validRelease(value: unknown): UpdateRelease {
  if (!isObject(value)) throw new Error('更新版本信息无效')
  const release: Partial<Record<keyof UpdateRelease, unknown>> = value
  if (!isForThisProgram(release)) throw new Error('当前客户端不支持此更新包')
  if (!isInstallerName(release.file_name)) throw new Error('更新安装包文件名无效')
  const { protocol, username, password } = new URL(String(release.file_url))
  if (protocol !== 'https:' || username || password) throw new Error('更新安装包必须使用 HTTPS 地址')
  if (Buffer.from(String(release.sha512), 'base64').length !== 64) throw new Error('更新安装包 SHA512 摘要无效')
  if (!isWholeNumber(release.file_size, maximumInstallerSize)) throw new Error('更新安装包文件大小无效')
  const publisher = release.publisher_name
  if (typeof publisher !== 'string' || publisher.trim() === '' || publisher.length > 255)
    throw new Error('更新版本未配置 Windows 签名发布者')
  return release as UpdateRelease
}

const isForThisProgram = (release: Partial<Record<keyof UpdateRelease, unknown>>) =>
  releaseVersion.test(String(release.version)) &&
  isWholeNumber(release.version_code, Number.MAX_SAFE_INTEGER) &&
  release.channel === 'STABLE' &&
  release.platform === 'WIN32' &&
  release.arch === 'X64' &&
  release.package_type === 'NSIS' &&
  (release.release_level === 'NORMAL' || release.release_level === 'IMPORTANT')

/** Must be a bare file name without folders, since it becomes part of a path on this computer. */
const isInstallerName = (name: unknown) =>
  typeof name === 'string' &&
  name.length >= 5 &&
  name.length <= 255 &&
  win32.basename(name) === name &&
  name.toLowerCase().endsWith('.exe')

const isWholeNumber = (value: unknown, maximum: number) =>
  typeof value === 'number' && Number.isSafeInteger(value) && value >= 1 && value <= maximum
