import { app, shell } from 'electron'
import { spawn } from 'node:child_process'
import { createHash, timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import { createReadStream } from 'node:fs'
import { access, mkdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import {
  installPostponed,
  type UpdateContext,
  type UpdateDownloadResult,
  type UpdateProgress,
  type UpdateRelease,
} from '../../bridge/desktop-api'
import { removeWhenFree } from '../atomic-file'
import { failureText } from '../failure-text'
import { agreeToLeave, quitProgram } from '../main-window'
import { downloadFile } from './download'
import { getInstallationId } from './installation-id'
import { deriveVersionCode, validRelease } from './release'
import { signatureDetails } from './signature'

let downloadPromise: Promise<UpdateDownloadResult> | undefined
/** The last installer that was verified; forgotten when the program ends. */
let downloaded: { path: string; release: UpdateRelease } | undefined

export async function getUpdateContext(): Promise<UpdateContext> {
  if (process.platform !== 'win32' || process.arch !== 'x64') throw new Error('当前客户端仅支持 Windows x64 更新')
  const appVersion = app.getVersion()
  return {
    appVersion,
    versionCode: deriveVersionCode(appVersion),
    shellVersion: process.versions.electron ?? '',
    platform: process.platform,
    isPackaged: app.isPackaged,
    installationId: await getInstallationId(),
    channel: 'STABLE',
    arch: 'X64',
    packageType: 'NSIS',
  }
}

/** One download at a time: a second request gets the running one's result. */
export function downloadPosUpdate(
  release: unknown,
  report: (progress: UpdateProgress) => void,
): Promise<UpdateDownloadResult> {
  downloadPromise ??= download(release, report).finally(() => {
    downloadPromise = undefined
  })
  return downloadPromise
}

async function download(value: unknown, report: (progress: UpdateProgress) => void): Promise<UpdateDownloadResult> {
  if (!app.isPackaged) throw new Error('开发模式只检查更新，不下载或安装生产安装包')
  const release = validRelease(value)
  const folder = join(app.getPath('userData'), 'updates')
  const path = join(folder, `${release.version_code}-${release.file_name}`)
  await mkdir(folder, { recursive: true })
  await removeWhenFree(path)
  try {
    await downloadFile(release, path, report)
    const verifiedPublisher = await verifyFile(path, release)
    downloaded = { path, release }
    return {
      version: release.version,
      versionCode: release.version_code,
      fileName: release.file_name,
      verifiedPublisher,
    }
  } catch (error) {
    downloaded = undefined
    await rm(path, { force: true }).catch(() => {})
    throw error
  }
}

/** Checks size, digest, signature and publisher against the release, and returns the signer as Windows names it. */
async function verifyFile(path: string, release: UpdateRelease): Promise<string> {
  const { size } = await stat(path)
  if (size !== release.file_size) throw new Error('更新安装包文件大小与发布记录不一致')
  const hash = createHash('sha512')
  await pipeline(createReadStream(path), hash)
  if (!timingSafeEqual(hash.digest(), Buffer.from(release.sha512, 'base64')))
    throw new Error('更新安装包 SHA512 校验失败')
  const { status, subject } = await signatureDetails(path)
  if (status !== 'Valid') throw new Error(`Windows 安装包签名状态无效：${status || 'Unknown'}`)
  if (!subject.toLowerCase().includes(release.publisher_name.trim().toLowerCase()))
    throw new Error('Windows 安装包签名发布者与发布记录不一致')
  return subject
}

/** Starts the verified installer and ends the program, which frees the files that the installer replaces. */
export async function installDownloadedUpdate(): Promise<void> {
  if (!app.isPackaged) throw new Error('开发模式不执行更新安装')
  if (!downloaded) throw new Error('尚无已校验的更新安装包')
  const { path, release } = downloaded
  await access(path).catch(() => {
    downloaded = undefined
    throw new Error('已下载的更新安装包不存在，请重新下载')
  })
  // Asks first: the installer must not run while the program stays open.
  if (!(await agreeToLeave())) throw new Error(installPostponed)
  await verifyFile(path, release)
  await startInstaller(path).catch(error => {
    throw new Error(`无法启动更新安装程序：${failureText(error)}`)
  })
  quitProgram()
}

async function startInstaller(path: string): Promise<void> {
  const installer = spawn(path, [], { detached: true, stdio: 'ignore' })
  try {
    await once(installer, 'spawn')
    installer.unref()
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EACCES') throw error
    // The installer needs an administrator's consent, and only Windows itself can ask for that.
    const failure = await shell.openPath(path)
    if (failure) throw new Error(failure, { cause: error })
  }
}
