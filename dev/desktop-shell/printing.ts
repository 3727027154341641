import { execFile } from 'node:child_process'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { PrinterInfo, WebContentsPrintOptions } from 'electron'
import type { Session } from './chromium'

const run = promisify(execFile)
const inEnglish = { env: { ...process.env, LC_ALL: 'C' } }

/** The queues of CUPS; none where it doesn't run. */
export async function listPrinters(): Promise<PrinterInfo[]> {
  const { stdout } = await run('lpstat', ['-e'], inEnglish).catch(() => ({ stdout: '' }))
  const names = stdout.split('\n').filter(Boolean)
  return Promise.all(names.map(describePrinter))
}

async function describePrinter(name: string): Promise<PrinterInfo> {
  const { stdout } = await run('lpoptions', ['-p', name], inEnglish)
  const options = Object.fromEntries(
    Array.from(stdout.matchAll(/([\w-]+)=(?:'([^']*)'|(\S*))/g), ([, option, quoted, plain]) => [
      option,
      quoted ?? plain,
    ]),
  )
  return { name, displayName: options['printer-info'] || name, description: options['printer-make-and-model'], options }
}

/** Prints as the options say, without a question. Fails with the print system's own reason. */
export async function printPage(page: Session, options: WebContentsPrintOptions): Promise<void> {
  const { deviceName, copies = 1, printBackground, pageSize } = options
  if (typeof pageSize !== 'object') throw new Error('Invalid printer settings')
  const { data } = await page.send('Page.printToPDF', {
    printBackground,
    paperWidth: pageSize.width / 25400,
    paperHeight: pageSize.height / 25400,
    marginTop: 0,
    marginBottom: 0,
    marginLeft: 0,
    marginRight: 0,
  })
  const folder = await mkdtemp(join(tmpdir(), 'print-'))
  try {
    const file = join(folder, 'page.pdf')
    await writeFile(file, data, 'base64')
    const media = `media=Custom.${pageSize.width / 1000}x${pageSize.height / 1000}mm`
    const printer = deviceName ? ['-d', deviceName] : []
    await run('lp', [...printer, '-n', String(copies), '-o', media, file], inEnglish)
  } catch (error) {
    throw new Error((error as { stderr?: string }).stderr?.trim() || 'Print job failed', { cause: error })
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
