import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as wait } from 'node:timers/promises'
import { rolldown } from 'rolldown'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { CameraPhotoTaskStatus } from '../../bridge/desktop-api'
import { CameraCacheStore } from './camera-cache-store'
import { isWhole, scope } from './test-photos'

const kills = 40

let folder: string
let program: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'photo-cache-'))
  program = join(folder, 'test-host.mjs')
  const bundle = await rolldown({ input: join(import.meta.dirname, 'test-host.ts'), platform: 'node' })
  await bundle.write({ file: program, format: 'esm' })
  await bundle.close()
})
afterAll(() => rm(folder, { recursive: true }))

interface Promised {
  photoId: string
  status: CameraPhotoTaskStatus
}

/** Lets the program work for a while and kills it. Returns what the cache had promised by then. */
async function runAndKill(root: string): Promise<Promised[]> {
  const host = spawn(process.execPath, [program, root], { stdio: ['ignore', 'pipe', 'inherit'] })
  const exit = once(host, 'exit')
  const promises: Promised[] = []
  // The first line comes before the start-up check, so that this is interrupted now and then, too.
  let linesLeft = 1 + Math.floor(Math.random() * 25)
  for await (const line of createInterface(host.stdout)) {
    if (line) promises.push(JSON.parse(line))
    if (--linesLeft === 0) void wait(Math.random() * 20).then(() => host.kill('SIGKILL'))
  }
  expect((await exit)[1]).toBe('SIGKILL')
  return promises
}

/** How far a photo has come. One that waits for a person counts as not begun. */
const stageOf = (status: CameraPhotoTaskStatus | null) =>
  [
    ['pending', 'authorizing', 'uploading'],
    ['uploaded', 'confirming'],
    ['confirmed', 'cleaning'],
    ['completed'],
  ].findIndex(stage => stage.some(one => one === status))

test(
  'killed at any moment, the program finds every photo again, once, and as far as it had come',
  { timeout: 600_000 },
  async () => {
    const root = join(folder, 'cache')
    const reached = new Map<string, number>()
    for (let kill = 0; kill < kills; kill++) {
      for (const { photoId, status } of await runAndKill(root)) reached.set(photoId, stageOf(status))

      const store = new CameraCacheStore(root)
      await store.initialize()
      const tasks = await store.list(scope)
      const found = new Map(tasks.map(task => [task.photo_id, task]))
      expect(found.size).toBe(tasks.length)
      for (const [photoId, stage] of reached) expect(found.has(photoId), `photo lost in stage ${stage}`).toBe(true)
      for (const task of tasks) {
        const stage = stageOf(task.status === 'failed' ? task.resume_from : task.status)
        // The last step may have been taken although its promise was never reported.
        const stagesAhead = stage - (reached.get(task.photo_id) ?? stage)
        expect([0, 1], JSON.stringify(task)).toContain(stagesAhead)
        reached.set(task.photo_id, stage)
        if (task.status === 'completed') continue
        expect(isWhole(await readFile(join(root, task.relative_path))), JSON.stringify(task)).toBe(true)
      }
    }
    expect(reached.size).toBeGreaterThan(kills)
  },
)
