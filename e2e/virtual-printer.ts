// A printer for flows: a real queue of CUPS whose paper is a PDF file. The usual PDF printer goes through PostScript,
// where Chinese texts lose their characters, so this one has a driver and a back-end of its own, of a few lines each.
import jsQR from 'jsqr'
import { execFile } from 'node:child_process'
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'

export interface VirtualPrinter {
  name: string
  /** Waits for the next printed paper, and returns it. */
  nextPaper(): Promise<Paper>
  /** Makes the queue refuse jobs from now on. */
  refuse(): Promise<void>
  remove(): Promise<void>
}

/** Size in millimetres; for each page its text and the code that a scanner reads. */
export interface Paper {
  width: number
  height: number
  copies: number
  texts: string[]
  codes: (string | undefined)[]
}

// Root's tools are missing on many a PATH, also on root's own after "su".
process.env.PATH += ':/usr/sbin'

const run = promisify(execFile)
const runAsRoot = (program: string, ...args: string[]) =>
  process.getuid?.() === 0 ? run(program, args) : run('sudo', ['-n', program, ...args])

/** Creates a queue. If CUPS isn't running, it is started, and then keeps running as a service of the machine. */
export async function addVirtualPrinter(name: string): Promise<VirtualPrinter> {
  const folder = await mkdtemp(join(tmpdir(), 'virtual-printer-'))
  const output = join(folder, 'output')
  const setUp = `
    set -e
    export LC_ALL=C
    lpstat -r | grep -q 'is running' || cupsd || true
    for attempt in $(seq 50); do lpstat -r | grep -q 'is running' && break; sleep 0.1; done
    mkdir "$2"
    install -m 700 "$1/backend" "/usr/lib/cups/backend/.$3"
    mv "/usr/lib/cups/backend/.$3" /usr/lib/cups/backend/pdf-folder
    lpadmin -p "$3" -E -v "pdf-folder:$2" -P "$1/driver.ppd"`
  await writeFile(join(folder, 'backend'), backend)
  await writeFile(join(folder, 'driver.ppd'), driver)
  // One at a time, since two flows would start CUPS twice.
  await runAsRoot('flock', '--close', '/usr/lib/cups/backend', 'sh', '-c', setUp, 'set-up', folder, output, name)

  let taken = 0
  return {
    name,
    async nextPaper() {
      for (let waited = 0; waited < 20_000; waited += 50) {
        const papers = (await readdir(output)).filter(file => file.endsWith('.pdf')).sort()
        const paper = papers[taken]
        if (paper) {
          taken++
          return readPaper(join(output, paper))
        }
        await sleep(50)
      }
      throw new Error(`Nothing came out of the printer ${name}`)
    },
    async refuse() {
      await runAsRoot('cupsreject', name)
    },
    async remove() {
      await runAsRoot('lpadmin', '-x', name)
      await runAsRoot('rm', '-r', output)
      await rm(folder, { recursive: true })
    },
  }
}

async function readPaper(file: string): Promise<Paper> {
  const { stdout: facts } = await run('pdfinfo', [file])
  const [, width, height] = /^Page size: +([\d.]+) x ([\d.]+) pts/m.exec(facts) ?? []
  const pages = Array.from({ length: Number(/^Pages: +(\d+)/m.exec(facts)?.[1]) }, (_, index) => String(index + 1))
  const toMillimetres = (points: string | undefined) => (Number(points) / 72) * 25.4
  return {
    width: toMillimetres(width),
    height: toMillimetres(height),
    copies: Number(/-(\d+)\.pdf$/.exec(file)?.[1]),
    texts: await Promise.all(
      pages.map(async page => (await run('pdftotext', ['-f', page, '-l', page, file, '-'])).stdout),
    ),
    codes: await Promise.all(pages.map(page => scan(file, page))),
  }
}

/** Reads the QR code on a page, drawn with 300 dots per inch like on a printer. */
async function scan(file: string, page: string): Promise<string | undefined> {
  const args = ['-r', '300', '-f', page, '-l', page, file]
  const { stdout } = await run('pdftoppm', args, { encoding: 'buffer', maxBuffer: 2 ** 28 })
  const [header = '', width, height] = /^P6\s(\d+)\s(\d+)\s255\s/.exec(stdout.toString('latin1', 0, 40)) ?? []
  const colours = stdout.subarray(header.length)
  const pixels = new Uint8ClampedArray((colours.length / 3) * 4).fill(255)
  for (let index = 0; index < colours.length; index++) pixels[Math.floor(index / 3) * 4 + (index % 3)] = colours[index]!
  return jsQR(pixels, Number(width), Number(height))?.data
}

// CUPS passes job, user, title, copies, options and a file; without the file the data comes on standard input.
const backend = `#!/bin/sh
[ $# -eq 0 ] && echo 'direct pdf-folder "Unknown" "PDF folder"' && exit
umask 022
folder="\${DEVICE_URI#pdf-folder:}"
cat "\${6:--}" > "$folder/unfinished" && mv "$folder/unfinished" "$folder/$(printf %08d "$1")-$4.pdf"
`

// A driver that accepts any paper size, and passes PDF on unchanged.
const driver = `*PPD-Adobe: "4.3"
*NickName: "PDF folder"
*ColorDevice: True
*cupsFilter2: "application/vnd.cups-pdf application/pdf 0 -"
*VariablePaperSize: True
*MaxMediaWidth: 100000
*MaxMediaHeight: 100000
*CustomPageSize True: ""
*ParamCustomPageSize Width: 1 points 36 100000
*ParamCustomPageSize Height: 2 points 36 100000
*ParamCustomPageSize Orientation: 3 int 0 0
*ParamCustomPageSize WidthOffset: 4 points 0 0
*ParamCustomPageSize HeightOffset: 5 points 0 0
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize A4: ""
*CloseUI: *PageSize
*ImageableArea A4: "0 0 595 842"
*PaperDimension A4: "595 842"
`
