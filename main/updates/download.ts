import { net, type IncomingMessage } from 'electron'
import { open } from 'node:fs/promises'
import type { Readable } from 'node:stream'
import type { UpdateProgress, UpdateRelease } from '../../bridge/desktop-api'
import { failureText } from '../failure-text'
import { maximumInstallerSize } from './release'

const timeLimit = 30 * 60_000
/** A connection may die without an error, and the update's dialog blocks all work until the download has ended. */
const longestSilence = 60_000

/** Streams the installer into a new file, but never more bytes than the release announces. */
export async function downloadFile(
  release: UpdateRelease,
  target: string,
  report: (progress: UpdateProgress) => void,
): Promise<void> {
  const { file_size: total, file_url: address } = release
  const started = Date.now()
  let transferred = 0
  const file = await open(target, 'wx', 0o600).catch(failToSave)
  const cancel = new AbortController()
  const timer = setTimeout(() => cancel.abort(new Error('更新安装包下载超时')), timeLimit)
  const silence = setTimeout(() => cancel.abort(new Error('更新安装包下载中断：网络没有响应')), longestSilence)
  try {
    const response = await request(address, cancel.signal)
    if (response.statusCode !== 200) throw new Error(`更新安装包下载失败：HTTP ${response.statusCode}`)
    for await (const block of blocks(response)) {
      silence.refresh()
      transferred += block.length
      if (transferred > Math.min(total, maximumInstallerSize)) throw new Error('更新安装包下载大小超过发布记录')
      await file.writeFile(block).catch(failToSave)
      report({
        transferred,
        total,
        percent: Math.min(100, Math.floor((transferred * 100) / total)),
        bytesPerSecond: Math.floor((transferred * 1000) / Math.max(1, Date.now() - started)),
      })
    }
  } catch (error) {
    // Only the first reason to end counts: after a timeout, the stream's own failure is no news.
    cancel.abort(error)
    throw cancel.signal.reason
  } finally {
    clearTimeout(timer)
    clearTimeout(silence)
    await file.close()
  }
}

/** Checks each redirect before it is followed: an installer must never come over an unencrypted connection. */
function request(address: string, cancelled: AbortSignal): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    const request = net.request({ url: address, redirect: 'manual' })
    cancelled.addEventListener('abort', () => {
      reject(cancelled.reason)
      request.abort()
    })
    request.on('redirect', (_status, _method, target) => {
      try {
        if (new URL(target).protocol !== 'https:') throw new Error('更新下载重定向必须使用 HTTPS')
        request.followRedirect()
      } catch (error) {
        reject(error)
      }
    })
    request.on('response', resolve)
    request.on('error', error => reject(new Error(`更新安装包下载失败：${error.message}`)))
    request.end()
  })
}

async function* blocks(response: IncomingMessage): AsyncGenerator<Uint8Array> {
  try {
    // In fact a Node stream, though Electron's type declares only its events.
    yield* response as unknown as Readable
  } catch (error) {
    throw new Error(`更新安装包下载中断：${failureText(error)}`, { cause: error })
  }
}

function failToSave(error: unknown): never {
  throw new Error(`无法保存更新安装包：${failureText(error)}`)
}
