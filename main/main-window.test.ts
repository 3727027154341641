import { EventEmitter } from 'node:events'
import { beforeEach, expect, test, vi } from 'vitest'
import { activateMainWindow, createMainWindow, mainWindow } from './main-window'

const answers = vi.hoisted(() => ({
  count: vi.fn(),
  box: vi.fn(),
  load: vi.fn(),
  quit: vi.fn(),
  lost: vi.fn(),
  patience: vi.fn(),
  menu: vi.fn(),
}))

vi.mock('electron', () => ({
  app: { isPackaged: false, getAppPath: () => '/program', quit: answers.quit },
  screen: { getPrimaryDisplay: () => ({ workAreaSize: { width: 1366, height: 728 } }) },
  dialog: { showMessageBox: (_window: unknown, options: unknown) => answers.box(options) },
  Menu: {
    buildFromTemplate: (items: { label: string }[]) => ({ popup: () => answers.menu(items.map(one => one.label)) }),
  },
  BrowserWindow: class extends EventEmitter {
    webContents = Object.assign(new EventEmitter(), {
      session: new EventEmitter(),
      setWindowOpenHandler: () => {},
      executeJavaScript: async () => answers.lost(),
    })
    loadURL = async () => answers.load()
    isDestroyed = () => false
    isMinimized = () => false
    close() {
      const event = { prevented: false, preventDefault: () => (event.prevented = true) }
      this.emit('close', event)
      if (!event.prevented) this.emit('closed')
    }
  },
}))
vi.mock('node:timers/promises', async original => ({
  ...(await original<object>()),
  setTimeout: () => answers.patience(),
}))
vi.mock('./page-permissions')
vi.mock('./photo-cache/host-photo-cache', () => ({
  countPendingCameraPhotos: answers.count,
  initializeCameraCache: async () => {},
}))

const settled = () => new Promise(resolve => setTimeout(resolve))
const stay = 0
const leave = 1

beforeEach(() => {
  vi.resetAllMocks()
  if (!mainWindow) createMainWindow()
})

test.each([
  ['no photo waits', async () => 0, undefined, 'closed', undefined],
  ['the user waits for two photos', async () => 2, async () => ({ response: stay }), 'open', 2],
  ['the user leaves two photos behind', async () => 2, async () => ({ response: leave }), 'closed', 2],
  ['nobody can tell how many wait', () => Promise.reject(), async () => ({ response: stay }), 'open', 1],
  ['the question cannot be shown', async () => 2, () => Promise.reject(), 'open', 2],
])('when %s', async (_case, count, box, outcome, asked) => {
  answers.count.mockImplementation(count)
  if (box) answers.box.mockImplementation(box)
  mainWindow?.close()
  await settled()
  expect(mainWindow ? 'open' : 'closed').toBe(outcome)
  expect(answers.box.mock.calls.map(([{ message }]) => message)).toEqual(
    asked ? [`还有 ${asked} 张照片尚未完成上传或清理。`] : [],
  )
})

test('the user is asked about work that would be lost, but a page that hangs keeps no window open', async () => {
  answers.count.mockResolvedValue(0)
  const never = new Promise(() => {})
  answers.lost.mockReturnValueOnce('订单 LD1 已创建').mockReturnValueOnce(never)
  answers.patience.mockReturnValueOnce(never)
  answers.box.mockResolvedValueOnce({ response: stay })
  mainWindow?.close()
  await settled()
  expect(answers.box).toHaveBeenCalledWith(expect.objectContaining({ message: '订单 LD1 已创建' }))
  expect(mainWindow).not.toBeNull()
  mainWindow?.close()
  await settled()
  expect(mainWindow).toBeNull()
})

test('several clicks on "close" ask only once, and after a no the window can be closed again', async () => {
  let answer: (choice: { response: number }) => void = () => {}
  answers.count.mockResolvedValue(1)
  answers.box.mockImplementation(() => new Promise(resolve => (answer = resolve)))
  mainWindow?.close()
  mainWindow?.close()
  await settled()
  mainWindow?.close()
  expect(answers.box).toHaveBeenCalledOnce()
  answer({ response: stay })
  await settled()
  mainWindow?.close()
  await settled()
  expect(answers.box).toHaveBeenCalledTimes(2)
  answer({ response: leave })
  await settled()
  expect(mainWindow).toBeNull()
})

test('a page that dies is opened again, but if it dies again at once, the user is asked first', async () => {
  const die = async () => {
    mainWindow?.webContents.emit('render-process-gone')
    await settled()
  }
  answers.load.mockClear()
  await die()
  expect(answers.load).toHaveBeenCalledTimes(1)
  answers.box.mockResolvedValueOnce({ response: 0 }).mockResolvedValueOnce({ response: 1 })
  await die()
  expect(answers.load).toHaveBeenCalledTimes(2)
  await die()
  expect(answers.load).toHaveBeenCalledTimes(2)
  expect(answers.quit).toHaveBeenCalledOnce()
})

test('starting the program while a last print keeps it running opens a new window', async () => {
  answers.count.mockResolvedValue(0)
  mainWindow?.close()
  await settled()
  expect(mainWindow).toBeNull()
  activateMainWindow()
  expect(mainWindow).not.toBeNull()
})

test('the user is told of a file that could not be written, but not of one that they cancelled', () => {
  const save = (state: string) => {
    const file = Object.assign(new EventEmitter(), {
      getFilename: () => '库存.csv',
      getSavePath: () => 'Z:\\库存.csv',
      setSaveDialogOptions: vi.fn(),
    })
    mainWindow?.webContents.session.emit('will-download', {}, file)
    for (const event of ['updated', 'updated', 'done']) file.emit(event, {}, state)
    return file.setSaveDialogOptions.mock.calls
  }
  expect(save('completed')).toMatchObject([[{ filters: [{ extensions: ['csv'] }] }]])
  save('cancelled')
  expect(answers.box).not.toHaveBeenCalled()
  save('interrupted')
  expect(answers.box).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message: '文件未能保存' }))
})

test('a right click in the text editor’s frame offers to paste; elsewhere there is no menu', () => {
  const page = mainWindow?.webContents
  for (const frame of [page?.mainFrame, {}])
    for (const isEditable of [false, true]) page?.emit('context-menu', {}, { isEditable, frame, editFlags: {} })
  expect(answers.menu.mock.calls).toEqual([[['剪切', '复制', '粘贴', '全选']]])
})
