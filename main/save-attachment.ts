import { app, dialog, type BrowserWindow } from 'electron'
import { randomUUID } from 'node:crypto'
import { basename, dirname, join } from 'node:path'
import type { AttachmentSaveResult } from '../bridge/desktop-api'
import { replaceFile } from './atomic-file'
import { byteContent } from './byte-content'
import { ownType } from './downloads'

const knowledgeAttachmentMaxBytes = 512 * 1024 * 1024

/** Lets the user choose where a material's attachment goes, and writes it there. */
export async function saveKnowledgeAttachment(
  window: BrowserWindow | null,
  fileName: unknown,
  content: unknown,
): Promise<AttachmentSaveResult> {
  if (!window) throw new Error('当前窗口不可用')
  const name = knowledgeAttachmentName(fileName)
  const bytes = knowledgeAttachmentContent(content)
  const { canceled, filePath } = await dialog.showSaveDialog(window, {
    title: '保存资料附件',
    defaultPath: join(app.getPath('downloads'), name),
    buttonLabel: '保存',
    filters: ownType(name),
    properties: ['createDirectory', 'showOverwriteConfirmation'],
  })
  if (canceled || !filePath) return { saved: false, fileName: null }
  // A random name, since the file's own name with ".tmp" could be another file of the user's, or too long.
  await replaceFile(filePath, bytes, join(dirname(filePath), `${randomUUID()}.tmp`))
  return { saved: true, fileName: basename(filePath) }
}

function knowledgeAttachmentName(value: unknown): string {
  const invalid = new Error('附件文件名无效')
  if (typeof value !== 'string') throw invalid
  const lastPart = value.slice(Math.max(value.lastIndexOf('/'), value.lastIndexOf('\\')) + 1)
  // eslint-disable-next-line no-control-regex
  const name = lastPart.replace(/[<>:"/\\|?*\u0000-\u001f]/g, '_').trim()
  if (name === '' || name.length > 255) throw invalid
  return name
}

function knowledgeAttachmentContent(value: unknown): Uint8Array {
  const bytes = byteContent(value)
  if (!bytes) throw new Error('附件内容无效')
  if (bytes.length === 0 || bytes.length > knowledgeAttachmentMaxBytes) throw new Error('附件大小无效')
  return bytes
}
