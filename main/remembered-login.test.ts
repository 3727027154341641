import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearRememberedLogin, readRememberedLogin, saveRememberedLogin } from './remembered-login'

const system = vi.hoisted(() => ({ folder: '', hasKeyStore: true, backend: 'gnome_libsecret' }))

vi.mock('electron', () => ({
  app: { getPath: () => system.folder },
  safeStorage: {
    isAsyncEncryptionAvailable: async () => system.hasKeyStore,
    getSelectedStorageBackend: () => system.backend,
    encryptStringAsync: async (text: string) => Buffer.from(text).map(byte => byte ^ 0x5a),
    decryptStringAsync: async (block: Buffer) => ({ result: block.map(byte => byte ^ 0x5a).toString() }),
  },
}))

const server = 'https://laundry.example.com/adminapi/'
const login = { username: ' 前台 ', password: 'Laundry-2026' }
const file = () => join(system.folder, 'remembered-login.bin')

beforeEach(async () => {
  Object.assign(system, { hasKeyStore: true, backend: 'gnome_libsecret' })
  system.folder = await mkdtemp(join(tmpdir(), 'login-'))
})
afterEach(() => rm(system.folder, { recursive: true }))

test('a login is remembered for its own server until it is cleared', async () => {
  expect(await readRememberedLogin(server)).toBeNull()
  await saveRememberedLogin(server, login)
  expect(await readRememberedLogin('HTTPS://Laundry.example.com:443/adminapi?x=1')).toEqual(login)
  expect(await readRememberedLogin('https://laundry.example.com/other')).toBeNull()
  expect((await readFile(file())).includes(login.password)).toBe(false)
  await clearRememberedLogin()
  await clearRememberedLogin()
  expect(await readRememberedLogin(server)).toBeNull()
})

test.each([
  [server, { username: '   ', password: 'x' }, '无效的登录凭据'],
  [server, { username: ` ${'a'.repeat(99)} `, password: 'x' }, '无效的登录凭据'],
  [server, { username: 'a', password: 'x'.repeat(1025) }, '无效的登录凭据'],
  [server, null, '无效的登录凭据'],
  ['https://user@laundry.example.com', login, '无效的登录服务器'],
  ['ftp://laundry.example.com', login, '无效的登录服务器'],
  ['laundry', login, '无效的登录服务器'],
])('%s with %o is refused', async (address, credentials, failure) => {
  await expect(saveRememberedLogin(address, credentials)).rejects.toThrow(failure)
})

const unsafe: [string, Partial<typeof system>][] = [['no key store', { hasKeyStore: false }]]
if (process.platform === 'linux') unsafe.push(['only the plain-text one', { backend: 'basic_text' }])

test.each(unsafe)('with %s nothing is saved and a saved login stays closed', async (_case, state) => {
  await saveRememberedLogin(server, login)
  const saved = await readFile(file())
  Object.assign(system, state)
  await expect(saveRememberedLogin(server, { ...login, password: 'new' })).rejects.toThrow('密码未能保存')
  await expect(readRememberedLogin(server)).rejects.toThrow('无法读取已保存密码，请重新输入密码登录')
  expect(await readFile(file())).toEqual(saved)
})

test('a file that another account wrote asks for the password again', async () => {
  await writeFile(file(), 'not ours')
  await expect(readRememberedLogin(server)).rejects.toThrow('无法读取已保存密码，请重新输入密码登录')
})
