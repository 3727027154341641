import { ElMessage } from 'element-plus'
import { reactive, ref, shallowRef } from 'vue'
import { downloadKnowledgeAttachment, getKnowledgeAttachments, type KnowledgeAttachment } from '../../api/knowledge'
import { errorText } from '../../common/values/errorText'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { unknownFailure } from '../materialCard'

/** What the user wanted to download. It is kept during a purchase, so that the download can follow. */
export interface DownloadIntent {
  documentId: number
  /** Null: the document as a whole. */
  attachmentId: number | null
}

export interface FileChoice {
  documentId: number
  title: string
  attachments: KnowledgeAttachment[]
}

/** Brings files to the disk, one at a time: meanwhile the buttons for others are locked. */
export function useDownloads(storeId: () => number) {
  /** The document whose download was started: while its files are looked up, and while the wanted one is downloaded. */
  const documentId = ref(0)
  /** The file that is being downloaded. */
  const attachmentId = ref(0)
  const choice = shallowRef<FileChoice | null>(null)

  const isLeft = useIsLeft()
  function fail(name: string, error: unknown): void {
    const text = errorText(error, unknownFailure)
    // On another screen a bare failure would seem to be about what is shown there.
    ElMessage.error(isLeft() ? `下载“${name}”：${text}` : text)
  }

  async function save(document: number, { id, name }: KnowledgeAttachment, store: number): Promise<void> {
    const file = await downloadKnowledgeAttachment(document, id, store)
    if (!window.desktop?.saveKnowledgeAttachment) throw new Error('下载组件已更新，请完全退出并重新打开 POS 后重试')
    const { saved, fileName } = await window.desktop.saveKnowledgeAttachment(name, await file.arrayBuffer())
    if (saved) ElMessage.success(`${fileName ?? name} 下载成功`)
  }

  async function download(document: number, attachment: KnowledgeAttachment, store = storeId()): Promise<void> {
    attachmentId.value = attachment.id
    await save(document, attachment, store).catch(error => fail(attachment.name, error))
    attachmentId.value = 0
  }

  /** Downloads the file that was asked for, or the only one, or offers a choice. The list is always read anew. */
  async function start(intent: DownloadIntent, title: string): Promise<void> {
    documentId.value = intent.documentId
    const store = storeId()
    try {
      const all = (await getKnowledgeAttachments(intent.documentId, store)) ?? []
      const files = all.filter(({ downloadable }) => downloadable)
      const wanted = intent.attachmentId ? files.find(({ id }) => id === intent.attachmentId) : files[0]
      if (!wanted && intent.attachmentId) throw new Error('该附件当前不可下载，请刷新资料后重试')
      if (!wanted) ElMessage.warning('该资料暂无可下载文件')
      else if (files.length > 1 && !intent.attachmentId) {
        // The choice is shown only if the user is still in the store that it is for.
        if (store === storeId()) choice.value = { documentId: intent.documentId, title, attachments: files }
      } else await download(intent.documentId, wanted, store)
    } catch (error) {
      fail(title, error)
    } finally {
      documentId.value = 0
    }
  }

  return reactive({ documentId, attachmentId, choice, start, download })
}

export type Downloads = ReturnType<typeof useDownloads>
