import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { operationChannels, type BridgeReply } from '../bridge/desktop-api'
import { registerDesktopIpc } from './ipc'

type Handler = (event: unknown, ...args: unknown[]) => Promise<BridgeReply>

const shell = vi.hoisted(() => {
  const mainFrame = {}
  return {
    handlers: new Map<string, Handler>(),
    mainFrame,
    page: { mainFrame },
    clipboard: '',
    opened: [] as string[],
    saveDialog: { canceled: true, filePath: '' },
    proposed: '',
  }
})

vi.mock('electron', () => ({
  app: { getVersion: () => '0.1.0', getPath: () => '/downloads' },
  BrowserWindow: { fromWebContents: (page: unknown) => (page === shell.page ? {} : null) },
  clipboard: { writeText: async (text: string) => void (shell.clipboard = text) },
  dialog: {
    showSaveDialog: async (_window: unknown, { defaultPath }: { defaultPath: string }) => {
      shell.proposed = defaultPath
      return shell.saveDialog
    },
  },
  ipcMain: { handle: (channel: string, handler: Handler) => shell.handlers.set(channel, handler) },
  shell: { openExternal: async (address: string) => void shell.opened.push(address) },
}))
vi.mock('./main-window', () => ({ mainWindow: { webContents: shell.page } }))
vi.mock('./photo-cache/host-photo-cache')
vi.mock('./printing/print-jobs')
vi.mock('./printing/printer-config')

type Operation = keyof typeof operationChannels

async function ask(operation: Operation, args: unknown[] = [], event = fromMainFrame): Promise<unknown> {
  const reply = await shell.handlers.get(operationChannels[operation])!(event, ...args)
  if ('failure' in reply) throw new Error(reply.failure)
  return reply.result
}

const fromMainFrame = { sender: shell.page, senderFrame: shell.mainFrame }
const foreignFrame = {}

let folder: string
beforeAll(async () => {
  registerDesktopIpc()
  folder = await mkdtemp(join(tmpdir(), 'ipc-'))
})
afterAll(() => rm(folder, { recursive: true }))

test.each([
  ['an inner frame of the main page', { sender: shell.page, senderFrame: foreignFrame }],
  ['a frame that is gone', { sender: shell.page, senderFrame: null }],
  ['another page', { sender: { mainFrame: foreignFrame }, senderFrame: foreignFrame }],
])('%s reaches only the six harmless operations', async (_sender, event) => {
  const operations = (Object.keys(operationChannels) as Operation[]).filter(name => name !== 'onUpdateProgress')
  const answers = await Promise.all(
    operations.map(name => ask(name, [], event as typeof fromMainFrame).catch((error: Error) => error.message)),
  )
  expect(operations.filter((_name, index) => answers[index] !== '无效的桌面端请求')).toEqual([
    'getRuntimeInfo',
    'minimizeWindow',
    'toggleMaximizeWindow',
    'closeWindow',
    'openExternal',
    'writeClipboardText',
  ])
})

test('a page’s arguments are checked before anything happens, and a failure has the host’s own text', async () => {
  await expect(ask('openExternal', [42])).rejects.toThrow(/^无效的外部地址$/)
  await expect(ask('openExternal', ['http://example.com'])).rejects.toThrow(/^仅允许打开 HTTPS 地址$/)
  await expect(ask('writeClipboardText', ['x'.repeat(2049)])).rejects.toThrow(/^无效的复制内容$/)
  await expect(ask('readRememberedLogin', ['ftp://example.com'])).rejects.toThrow(/^无效的登录服务器$/)
  expect(shell).toMatchObject({ opened: [], clipboard: '' })

  await ask('openExternal', ['https://Example.com/help'])
  await ask('writeClipboardText', ['x'.repeat(2048)])
  expect(shell).toMatchObject({ opened: ['https://example.com/help'], clipboard: 'x'.repeat(2048) })
})

test('an attachment is saved under a harmless name where the user wants it', async () => {
  const save = (name: unknown, content: unknown) => ask('saveKnowledgeAttachment', [name, content])
  const content = new TextEncoder().encode('..pdf..').subarray(2, 5)
  await expect(save('  ', new Uint8Array())).rejects.toThrow('附件文件名无效')
  await expect(save('a.pdf', 'text')).rejects.toThrow('附件内容无效')
  await expect(save('a.pdf', new Uint8Array())).rejects.toThrow('附件大小无效')

  expect(await save('..\\a<b>.pdf', content)).toEqual({ saved: false, fileName: null })
  expect(shell.proposed).toBe(join('/downloads', 'a_b_.pdf'))

  shell.saveDialog = { canceled: false, filePath: join(folder, 'mine.pdf') }
  expect(await save('a.pdf', content)).toEqual({ saved: true, fileName: 'mine.pdf' })
  expect(await readFile(join(folder, 'mine.pdf'), 'utf8')).toBe('pdf')

  // The network share is gone, and the user is told in their language.
  shell.saveDialog.filePath = join(folder, 'gone', 'mine.pdf')
  await expect(save('a.pdf', content)).rejects.toThrow(/^找不到文件或文件夹，请检查磁盘或网络位置是否可用$/)
})
