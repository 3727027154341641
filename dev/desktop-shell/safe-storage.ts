import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { SafeStorage } from 'electron'
import { app } from './app'

/** The user's key, which Electron would leave to the system's key store. */
function key(): Buffer {
  const path = join(app.getPath('userData'), 'safe-storage-key')
  try {
    writeFileSync(path, randomBytes(32), { flag: 'wx', mode: 0o600 })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
  return readFileSync(path)
}

export const safeStorage = {
  isAsyncEncryptionAvailable: async () => true,
  getSelectedStorageBackend: () => 'unknown',
  async encryptStringAsync(text) {
    const start = randomBytes(12)
    const cipher = createCipheriv('aes-256-gcm', key(), start)
    const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([start, cipher.getAuthTag(), body])
  },
  async decryptStringAsync(block) {
    const decipher = createDecipheriv('aes-256-gcm', key(), block.subarray(0, 12))
    decipher.setAuthTag(block.subarray(12, 28))
    const result = Buffer.concat([decipher.update(block.subarray(28)), decipher.final()]).toString('utf8')
    return { result, shouldReEncrypt: false }
  },
} satisfies Partial<SafeStorage>
