import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { chmod, mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import type { RequestListener } from 'node:http'
import { createServer, globalAgent, type Server } from 'node:https'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test as anywhere, vi } from 'vitest'
import { installPostponed, type UpdateProgress } from '../../bridge/desktop-api'
import { downloadPosUpdate, installDownloadedUpdate } from './updates'

/** The tests need openssl, and a shell script serves as the installer. */
const test = anywhere.skipIf(process.platform === 'win32')

const program = vi.hoisted(() => ({
  folder: '',
  isPackaged: true,
  signature: { status: 'Valid', subject: 'CN=Tavorin Ltd, C=CN' },
  mayLeave: true,
  quit: vi.fn(),
  openPath: vi.fn<(path: string) => Promise<string>>(),
}))

vi.mock('electron', async () => ({
  app: {
    getPath: () => program.folder,
    get isPackaged() {
      return program.isPackaged
    },
  },
  shell: { openPath: program.openPath },
  net: (await import('../../dev/desktop-shell/net')).net,
}))
vi.mock('./signature', () => ({ signatureDetails: async () => program.signature }))
vi.mock('../main-window', () => ({ agreeToLeave: async () => program.mayLeave, quitProgram: program.quit }))

// The installer leaves a file behind when it runs.
const installer = Buffer.from('#!/bin/sh\ntouch "$0.started"\n')

const answers: Record<string, RequestListener> = {
  '/setup.exe': (_request, response) => response.end(installer),
  '/moved': (_request, response) => response.writeHead(302, { location: '/moved-again' }).end(),
  '/moved-again': (_request, response) => response.writeHead(307, { location: '/setup.exe' }).end(),
  '/to-open-line': (_request, response) => response.writeHead(302, { location: 'http://localhost/setup.exe' }).end(),
  '/short': (_request, response) => response.end(installer.subarray(1)),
  '/long': (_request, response) => response.end(Buffer.concat([installer, installer])),
  '/broken': (_request, response) => {
    response.writeHead(200, { 'content-length': installer.length })
    response.write(installer.subarray(1), () => response.destroy())
  },
  '/silent': (_request, response) => {
    response.writeHead(200, { 'content-length': installer.length })
    response.write(installer.subarray(1))
  },
}

let server: Server
let origin: string
beforeAll(async () => {
  program.folder = await mkdtemp(join(tmpdir(), 'updates-'))
  const [key, cert] = ['key.pem', 'cert.pem'].map(name => join(program.folder, name)) as [string, string]
  const subject = ['-subj', '/CN=localhost', '-addext', 'subjectAltName=DNS:localhost']
  execFileSync('openssl', ['req', '-x509', '-newkey', 'rsa:2048', '-nodes', ...subject, '-keyout', key, '-out', cert], {
    stdio: 'ignore',
  })
  const certificate = await readFile(cert, 'utf8')
  globalAgent.options.ca = certificate
  server = createServer({ key: await readFile(key), cert: certificate }, (request, response) => {
    const answer = answers[request.url ?? '']
    if (answer) answer(request, response)
    else response.writeHead(404).end()
  })
  await once(server.listen(0), 'listening')
  origin = `https://localhost:${(server.address() as AddressInfo).port}`
})
afterAll(async () => {
  server.closeAllConnections()
  server.close()
  await rm(program.folder, { recursive: true })
})
beforeEach(() => {
  program.signature = { status: 'Valid', subject: 'CN=Tavorin Ltd, C=CN' }
  program.mayLeave = true
  program.quit.mockClear()
})

const release = (path: string) => ({
  version: '1.2.3',
  version_code: 10203,
  channel: 'STABLE',
  platform: 'WIN32',
  arch: 'X64',
  package_type: 'NSIS',
  release_level: 'NORMAL',
  file_name: 'setup.exe',
  file_url: origin + path,
  sha512: createHash('sha512').update(installer).digest('base64'),
  file_size: installer.length,
  publisher_name: ' tavorin ',
})
const download = (path = '/setup.exe', change = {}, report: (progress: UpdateProgress) => void = () => {}) =>
  downloadPosUpdate({ ...release(path), ...change }, report)
const downloads = () => readdir(join(program.folder, 'updates'))
const target = () => join(program.folder, 'updates', '10203-setup.exe')

test('an installer is followed through its redirects, reported, verified and kept', async () => {
  const reports: UpdateProgress[] = []
  expect(await download('/moved', {}, progress => reports.push(progress))).toEqual({
    version: '1.2.3',
    versionCode: 10203,
    fileName: 'setup.exe',
    verifiedPublisher: 'CN=Tavorin Ltd, C=CN',
  })
  expect(reports.at(-1)).toMatchObject({ transferred: installer.length, total: installer.length, percent: 100 })
  expect(await readFile(target())).toEqual(installer)
})

test.each([
  ['/to-open-line', {}, {}, '更新下载重定向必须使用 HTTPS'],
  ['/missing', {}, {}, '更新安装包下载失败：HTTP 404'],
  ['/short', {}, {}, '更新安装包文件大小与发布记录不一致'],
  ['/long', {}, {}, '更新安装包下载大小超过发布记录'],
  ['/broken', {}, {}, '更新安装包下载中断：'],
  ['/setup.exe', { sha512: Buffer.alloc(64).toString('base64') }, {}, '更新安装包 SHA512 校验失败'],
  ['/setup.exe', {}, { status: '' }, 'Windows 安装包签名状态无效：Unknown'],
  ['/setup.exe', {}, { subject: 'CN=Somebody' }, 'Windows 安装包签名发布者与发布记录不一致'],
])('%s with release %o and signature %o fails and leaves no file', async (path, change, signature, failure) => {
  Object.assign(program.signature, signature)
  await expect(download(path, change)).rejects.toThrow(failure)
  expect(await downloads()).toEqual([])
  await expect(installDownloadedUpdate()).rejects.toThrow('尚无已校验的更新安装包')
})

test('a connection that has died ends the download long before the time limit', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  let outcome: Promise<unknown> = Promise.resolve()
  await new Promise<unknown>(begun => (outcome = download('/silent', {}, begun)))
  vi.advanceTimersByTime(60_000)
  await expect(outcome).rejects.toThrow('更新安装包下载中断：网络没有响应')
  expect(await downloads()).toEqual([])
})

test('a download that cannot reach its server says so', async () => {
  const unreachable = { file_url: 'https://localhost:1/setup.exe' }
  await expect(download('', unreachable)).rejects.toThrow(/^更新安装包下载失败：.*ECONNREFUSED/)
})

test('the installer starts only if the user agreed to leave and the file is still the verified one', async () => {
  await download()
  // Linux refuses to run this file, as Windows does where an administrator has to consent.
  program.openPath.mockResolvedValueOnce('用户拒绝')
  await expect(installDownloadedUpdate()).rejects.toThrow('无法启动更新安装程序：用户拒绝')
  expect(program.openPath).toHaveBeenCalledWith(target())
  await chmod(target(), 0o700)
  program.mayLeave = false
  await expect(installDownloadedUpdate()).rejects.toThrow(installPostponed)
  expect(await downloads()).toEqual(['10203-setup.exe'])

  program.mayLeave = true
  program.signature.status = 'HashMismatch'
  await expect(installDownloadedUpdate()).rejects.toThrow('Windows 安装包签名状态无效：HashMismatch')
  expect(program.quit).not.toHaveBeenCalled()

  program.signature.status = 'Valid'
  await installDownloadedUpdate()
  expect(program.quit).toHaveBeenCalledOnce()
  await vi.waitFor(async () => expect(await downloads()).toContain('10203-setup.exe.started'), 10_000)

  await rm(target())
  await expect(installDownloadedUpdate()).rejects.toThrow('已下载的更新安装包不存在，请重新下载')
  await expect(installDownloadedUpdate()).rejects.toThrow('尚无已校验的更新安装包')
})

test('a development run neither downloads nor installs', async () => {
  program.isPackaged = false
  await expect(download()).rejects.toThrow('开发模式只检查更新，不下载或安装生产安装包')
  await expect(installDownloadedUpdate()).rejects.toThrow('开发模式不执行更新安装')
})
