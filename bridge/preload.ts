// Runs before the page's own scripts, in a scope of its own, and gives the page `window.desktop`. It only
// forwards: every check is the host's.
import { contextBridge, ipcRenderer, type IpcRendererEvent } from 'electron'
import { operationChannels, type BridgeReply, type DesktopApi, type UpdateProgress } from './desktop-api'

const request =
  (channel: string) =>
  async (...args: unknown[]): Promise<unknown> => {
    const reply: BridgeReply = await ipcRenderer.invoke(channel, ...args)
    if ('failure' in reply) throw new Error(reply.failure)
    return reply.result
  }

function onUpdateProgress(listener: (progress: UpdateProgress) => void): () => void {
  const forward = (_event: IpcRendererEvent, progress: UpdateProgress) => listener(progress)
  ipcRenderer.on(operationChannels.onUpdateProgress, forward)
  return () => void ipcRenderer.off(operationChannels.onUpdateProgress, forward)
}

const requests = Object.entries(operationChannels).map(([name, channel]) => [name, request(channel)])
const desktopApi = Object.freeze({ ...Object.fromEntries(requests), onUpdateProgress } as DesktopApi)

contextBridge.exposeInMainWorld('desktop', desktopApi)
