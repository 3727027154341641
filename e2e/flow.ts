// A flow does what a person does in the window, and then checks the outcome:
//
//     test('a manager takes in a coat', async () => {
//       const { page, backend } = await openProgram({ as: 'chain-manager' })
//       await openCounter(page)
//       await takeGuest(page, '13600000001')
//       …
//       expect(backend.state.orders.at(-1)).toMatchObject({ item_count: 1 })
//     })
//
// What people do in many flows is in steps.ts. What was done before is put into `backend.state`, not clicked: it
// begins with orders in every state, and `addOrder` adds one that is just as needed. Files run side by side, so a long
// test gets one of its own. What a failed flow saw last is in build/failed/. A flow fails, too, by what nobody catches
// in the page.
import { mkdir, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, vi } from 'vitest'
import { root } from '../dev/build.mjs'
import { type Options, type Program, startProgram } from './program'

/** Starts the program for one test, and stops it when the test ends. */
export async function openProgram(options: Options = {}): Promise<Program> {
  const program = await startProgram(options)
  onTestFinished(async ({ task }) => {
    const path = join(root, 'build/failed', `${task.name}.png`)
    if (task.result?.state === 'fail') await program.page.screenshot({ path, timeout: 5000 }).catch(() => {})
    await program.stop()
    expect(program.uncaught, 'Nobody has caught this in the page').toEqual([])
  })
  return program
}

/** Saves the file that the page offers under its own name, and reads it. */
export async function keepFile(
  program: Pick<Program, 'downloads' | 'answerDialog'>,
): Promise<{ name: string; text: string }> {
  const { downloads } = program
  await mkdir(downloads, { recursive: true })
  await program.answerDialog('保存')
  return vi.waitFor(async () => {
    const [name = ''] = await readdir(downloads)
    const text = await readFile(join(downloads, name), 'utf8')
    expect(text).not.toBe('')
    return { name, text }
  }, 60_000)
}
