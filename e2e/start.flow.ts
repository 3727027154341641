import { execFile } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'
import type { CameraPhotoSaveRequest, DesktopApi } from '../bridge/desktop-api'
import { openProgram } from './flow'
import { closeWith } from './steps'

const openInstalled = () => openProgram({ packaged: true })

test('a second start opens no window, but brings the first one to the front', async () => {
  const program = await openInstalled()
  const windowInFront = async () => {
    const env = { ...process.env, DISPLAY: program.display }
    return (await promisify(execFile)('xdotool', ['getwindowfocus', 'getwindowname'], { env })).stdout.trim()
  }
  const session = await program.page.context().newCDPSession(program.page)
  await session.send('Target.createTarget', { url: 'data:text/html,<title>above</title>', newWindow: true })
  await expect.poll(windowInFront).toContain('above')

  expect(await program.startAgain()).toBe(0)
  await expect.poll(windowInFront).toBe('澄岚净舍')
  expect(
    program.page
      .context()
      .pages()
      .filter(page => page.url().startsWith('file:')),
  ).toHaveLength(1)
})

test('closing the window asks first while a photo waits for its upload', async () => {
  const program = await openInstalled()
  const photo: CameraPhotoSaveRequest = {
    serverOrigin: 'https://laundry.example.com',
    siteId: 1,
    workspaceType: 'STORE',
    workspaceId: 2,
    parentId: 3,
    targetType: 'ORDER_ITEM',
    targetId: 4,
    imageType: 'RECEIVE',
  }
  await program.page.evaluate(async photo => {
    const saved = await window.desktop!.saveCameraPhoto(photo, new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0xff, 0xd9]))
    const sending = { expectedStatus: 'pending', status: 'authorizing' } as const
    await window.desktop!.transitionCameraPhotoTask(photo, saved.photo_id, sending)
  }, photo)
  // After a crash the page is opened again, and still has its photos.
  const page = await program.crashPage()
  expect(await page.evaluate(photo => window.desktop!.listCameraPhotoTasks(photo), photo)).toMatchObject([
    { status: 'failed', resume_from: 'pending', last_error_code: 'APP_INTERRUPTED' },
  ])

  await page.evaluate(() => void window.desktop!.closeWindow())
  expect(await program.dialog.textContent()).toContain('还有 1 张照片尚未完成上传或清理。')
  await program.answerDialog('继续等待')
  await program.dialog.waitFor({ state: 'detached' })

  await program.page.evaluate(() => void window.desktop!.closeWindow())
  await closeWith(program.dialog.getByRole('button', { name: '仍要退出' }))
})

test('stored data of the page survives a power cut', async () => {
  const program = await openInstalled()
  await program.page.evaluate(() => void (localStorage.note = 'kept'))
  await program.page.waitForTimeout(3000)
  const run = promisify(execFile)
  const { stdout: own } = await run('pgrep', ['-f', program.userData])
  // Some processes have ended with others by then, so `kill` may fail.
  await run('kill', ['-9', ...own.trim().split('\n')]).catch(() => {})
  const page = await program.restart()
  expect(await page.evaluate(() => localStorage.note)).toBe('kept')
})

test('a frame within the page can only use the harmless functions of the host', async () => {
  const program = await openInstalled()
  const answers = await program.page.evaluate(async () => {
    const frame = document.body.appendChild(document.createElement('iframe'))
    frame.src = location.href
    await new Promise(resolve => (frame.onload = resolve))
    const ask = (desktop: DesktopApi) =>
      Promise.all(
        Object.entries(desktop)
          .filter(([name]) => !/Window$|^onUpdateProgress$|^openExternal$/.test(name))
          .map(async ([name, operation]) => [name, await operation().catch((error: Error) => error.message)]),
      )
    return { page: await ask(window.desktop!), inner: await ask(frame.contentWindow!.desktop!) }
  })
  const refused = (list: unknown[][]) => list.filter(([, answer]) => answer === '无效的桌面端请求')
  expect(refused(answers.inner)).toHaveLength(19)
  expect(refused(answers.page)).toEqual([])
})

test('the window shows nothing but the interface, and can use the camera, but no microphone', async () => {
  const { page } = await openProgram({ packaged: true, camera: true })
  await page.getByText('欢迎登录').waitFor()
  const address = page.url()
  await page.evaluate(() => void window.open('https://example.com'))
  for (const target of ['https://example.com/', 'file:///etc/hostname']) {
    await page.evaluate(target => void (location.href = target), target)
    await page.waitForTimeout(200)
    expect(page.url()).toBe(address)
  }
  await expect.poll(() => page.context().pages()).toEqual([page])

  const readable = await page.evaluate(() =>
    ['settings.js', 'file:///etc/hostname', '../../package.json'].filter(file => {
      const request = new XMLHttpRequest()
      request.open('GET', file, false)
      try {
        request.send()
        return request.responseText !== ''
      } catch {
        return false
      }
    }),
  )
  expect(readable).toEqual(['settings.js'])

  await page.evaluate(() => addEventListener('keydown', ({ key }) => (document.title += key)))
  for (const key of ['F12', 'Control+Shift+I', 'x']) await page.keyboard.press(key)
  expect(await page.title()).toMatch(/^澄岚净舍(Control|Shift)*x$/)

  await page.reload()
  expect(await page.evaluate(() => window.desktop!.getRuntimeInfo())).toMatchObject({ isPackaged: true })

  // Pictures that the page has taken can be displayed.
  const outcome = await page.evaluate(async () => {
    const record = (what: MediaStreamConstraints) =>
      navigator.mediaDevices.getUserMedia(what).then(
        stream => stream.getTracks().map(track => track.kind),
        (error: Error) => error.name,
      )
    const canvas = new OffscreenCanvas(1, 1)
    canvas.getContext('2d')
    const picture = new Image()
    picture.src = URL.createObjectURL(await canvas.convertToBlob())
    await picture.decode()
    return [await record({ video: true }), await record({ audio: true }), await record({ video: true, audio: true })]
  })
  expect(outcome).toEqual([['video'], 'NotAllowedError', 'NotAllowedError'])
})

test('links, files and downloads that the page hands over reach the system', async () => {
  const program = await openInstalled()
  const { page } = program
  const saving = page.evaluate(async () => {
    await window.desktop!.openExternal('https://example.com/a?b=c')
    return window.desktop!.saveKnowledgeAttachment('洗涤:说明.txt', new TextEncoder().encode('常温水洗'))
  })
  await program.answerDialog('保存')
  expect(await saving).toEqual({ saved: true, fileName: '洗涤_说明.txt' })
  expect(await readFile(join(program.downloads, '洗涤_说明.txt'), 'utf8')).toBe('常温水洗')
  expect(await program.opened()).toEqual(['https://example.com/a?b=c'])
})
