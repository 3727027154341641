import { app, safeStorage } from 'electron'
import { join } from 'node:path'
import type { RememberedLogin } from '../bridge/desktop-api'
import { serverAddress } from '../bridge/server-address'
import { readWhenFree, removeWhenFree, writeFileAtomically } from './atomic-file'
import { isObject } from './is-object'
import { unlessMissing } from './unless-missing'

const credentialsPath = () => join(app.getPath('userData'), 'remembered-login.bin')

/** The remembered login, if it belongs to this server. There is never more than one. */
export async function readRememberedLogin(server: unknown): Promise<RememberedLogin | null> {
  const scope = serverScope(server)
  try {
    const block = await readWhenFree(credentialsPath()).catch(unlessMissing)
    if (!block) return null
    await requireEncryption()
    const { result } = await safeStorage.decryptStringAsync(block)
    const saved: unknown = JSON.parse(result)
    if (!validCredentials(saved)) throw new Error('not a login')
    return saved.server === scope ? { username: saved.username, password: saved.password } : null
  } catch {
    throw new Error('无法读取已保存密码，请重新输入密码登录')
  }
}

export async function saveRememberedLogin(server: unknown, credentials: unknown): Promise<void> {
  const scope = serverScope(server)
  if (!validCredentials(credentials)) throw new Error('无效的登录凭据')
  try {
    await requireEncryption()
    const { username, password } = credentials
    const block = await safeStorage.encryptStringAsync(JSON.stringify({ server: scope, username, password }))
    await writeFileAtomically(credentialsPath(), block)
  } catch {
    throw new Error('密码未能保存，请检查系统加密存储是否可用')
  }
}

export async function clearRememberedLogin(): Promise<void> {
  try {
    await removeWhenFree(credentialsPath())
  } catch {
    throw new Error('未能清除已保存密码，请重试')
  }
}

/** The server's address, without which no login is stored or read. */
function serverScope(server: unknown): string {
  const address = serverAddress(server)
  if (!address) throw new Error('无效的登录服务器')
  return address
}

function validCredentials(value: unknown): value is RememberedLogin & { server?: unknown } {
  if (!isObject(value)) return false
  const { username, password } = value
  return (
    typeof username === 'string' &&
    username.trim() !== '' &&
    username.length <= 100 &&
    typeof password === 'string' &&
    password.length >= 1 &&
    password.length <= 1024
  )
}

/** On Linux Electron may fall back to a key that every program knows, which is no encryption. */
async function requireEncryption(): Promise<void> {
  const plainText = process.platform === 'linux' && safeStorage.getSelectedStorageBackend() === 'basic_text'
  if (plainText || !(await safeStorage.isAsyncEncryptionAvailable())) throw new Error('系统加密存储不可用')
}
