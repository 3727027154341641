import { execFile } from 'node:child_process'
import { win32 } from 'node:path'
import { promisify } from 'node:util'

/** The system's default printer, which Electron's list of printers doesn't mark. Undefined if there is none. */
export async function defaultPrinterName(): Promise<string | undefined> {
  const { program, args, name } = process.platform === 'win32' ? windowsQuery() : cupsQuery
  try {
    const env = { ...process.env, LC_ALL: 'C' }
    const how = { encoding: 'buffer', env, timeout: 5000, windowsHide: true } as const
    const { stdout } = await promisify(execFile)(program, args, how)
    // The registry's tool answers in the code page of Chinese Windows.
    return name.exec(new TextDecoder('gbk').decode(stdout))?.[1]
  } catch {
    return undefined
  }
}

const windowsQuery = () => ({
  program: win32.join(process.env.SystemRoot || 'C:\\Windows', 'System32', 'reg.exe'),
  args: ['query', 'HKCU\\Software\\Microsoft\\Windows NT\\CurrentVersion\\Windows', '/v', 'Device'],
  // Name, driver and port, as in "GP-3120TU,winspool,Ne01:".
  name: /REG_SZ\s+([^,\r\n]+),/,
})

const cupsQuery = { program: 'lpstat', args: ['-d'], name: /: (\S+)\s*$/ }
