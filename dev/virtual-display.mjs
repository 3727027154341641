import { spawn } from 'node:child_process'

/**
 * Starts a display that nobody sees and that ends with this process. It is a pixel larger than asked for, since
 * Chromium shrinks a window that fills all of it.
 * @param {{ width: number, height: number }} size
 */
export async function startVirtualDisplay({ width, height }) {
  const screen = `${width + 1}x${height + 1}x24`
  const server = spawn(
    'setpriv',
    // -noreset: after its last window the server would begin anew and take none meanwhile, though the program may be
    // starting again.
    ['--pdeathsig', 'KILL', 'Xvfb', '-displayfd', '3', '-screen', '0', screen, '-nolisten', 'tcp', '-noreset'],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    },
  )
  const number = await new Promise((resolve, reject) => {
    server.once('error', reject)
    server.once('exit', code => reject(new Error(`Xvfb ended with ${code}.`)))
    server.stdio[3]?.once('data', data => resolve(String(data).trim()))
  })
  return { name: `:${number}`, stop: () => void server.kill() }
}
