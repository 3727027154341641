import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const user = vi.hoisted(() => ({ folder: '' }))
vi.mock('electron', () => ({ app: { getPath: () => user.folder } }))

const file = () => join(user.folder, 'pos-installation-id')
const startProgram = async () => {
  vi.resetModules()
  return import('./installation-id')
}

beforeEach(async () => {
  user.folder = await mkdtemp(join(tmpdir(), 'installation-'))
})
afterEach(() => rm(user.folder, { recursive: true }))

test('an installation keeps its id, and damaged text is replaced by a new one', async () => {
  const first = await startProgram()
  const [id, again] = await Promise.all([first.getInstallationId(), first.getInstallationId()])
  expect(again).toBe(id)
  expect(await readFile(file(), 'utf8')).toBe(id)

  await writeFile(file(), `${id.toUpperCase()}\r\n`)
  expect(await (await startProgram()).getInstallationId()).toBe(id.toUpperCase())

  await writeFile(file(), 'damaged')
  const replaced = await (await startProgram()).getInstallationId()
  expect(replaced).not.toBe(id)
  expect(await readFile(file(), 'utf8')).toBe(replaced)
})

test('an id that can’t be read isn’t replaced by a new one, and is read again next time', async () => {
  const { getInstallationId } = await startProgram()
  const folder = user.folder
  user.folder = join(folder, 'file')
  await writeFile(user.folder, '')
  await expect(getInstallationId()).rejects.toThrow('无法读取客户端安装实例标识')
  user.folder = folder
  expect(await getInstallationId()).toMatch(/^[0-9a-f-]{36}$/)
})
