import { mkdtemp, readdir, readFile, rename, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { readWhenFree, removeWhenFree, writeFileAtomically } from './atomic-file'

vi.mock('node:fs/promises', { spy: true })

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'atomic-file-'))
})
afterAll(() => rm(folder, { recursive: true }))

test('a file that a virus scanner holds is changed once it is free; one that stays held is left alone', async () => {
  const path = join(folder, 'settings.json')
  const held = Object.assign(new Error('EPERM'), { code: 'EPERM' })
  vi.mocked(rename).mockRejectedValueOnce(held).mockRejectedValueOnce(held)
  await writeFileAtomically(path, 'old')

  vi.mocked(rename).mockRejectedValue(held)
  await expect(writeFileAtomically(path, 'new')).rejects.toBe(held)

  vi.mocked(readFile).mockRejectedValueOnce(held).mockRejectedValueOnce(held)
  expect(String(await readWhenFree(path))).toBe('old')
  expect(await readdir(folder)).toEqual(['settings.json'])

  vi.mocked(rm).mockRejectedValueOnce(held).mockRejectedValueOnce(held)
  await removeWhenFree(path)
  expect(await readdir(folder)).toEqual([])
})
