import { ElMessage } from 'element-plus'
import { reactive, ref, shallowRef } from 'vue'
import {
  getKnowledgeAttachments,
  getKnowledgeDetail,
  type KnowledgeAttachment,
  type KnowledgeDocument,
} from '../api/knowledge'
import { errorText } from '../common/values/errorText'
import { dateTime } from '../common/values/time'
import { useLatest } from '../common/useLatest'
import { useAuthStore } from '../core/useAuthStore'
import { unknownFailure, type MaterialCard } from './materialCard'

export interface Reading {
  document: KnowledgeDocument
  attachments: KnowledgeAttachment[]
  /** The document's PDF; if there is one, it is shown page by page in place of the detail. */
  pdf?: KnowledgeAttachment
  watermark: string
}

/** The document that is being read. Reading is free, even if the download has to be paid for. */
export function useReading(storeId: () => number) {
  const auth = useAuthStore()
  const reading = shallowRef<Reading | null>(null)
  const openingId = ref(0)
  const { latest } = useLatest()

  async function read(id: number): Promise<Reading> {
    const store = storeId()
    const document = await getKnowledgeDetail(id, store)
    const attachments = document.can_preview ? ((await getKnowledgeAttachments(id, store)) ?? []) : []
    const pdf = attachments.find(file => file.attachment_type === 'MAIN' && file.previewable)
    return {
      document,
      attachments,
      pdf: document.document_type === 'PDF' ? pdf : undefined,
      watermark: `${auth.siteName} · ${auth.displayName} · ${dateTime(Date.now() / 1000)}`,
    }
  }

  async function open({ id }: MaterialCard): Promise<void> {
    if (openingId.value) return
    openingId.value = id
    try {
      reading.value = (await latest(() => read(id))) ?? null
    } catch (error) {
      ElMessage.error(errorText(error, unknownFailure))
    } finally {
      openingId.value = 0
    }
  }

  /**
   * Called when the user's rights to a document may have changed. An open PDF isn't read again: its pages don't show
   * these rights, and would start again at the first.
   */
  async function refresh(id: number): Promise<void> {
    if (reading.value?.document.id !== id || reading.value.pdf) return
    const again = await latest(() => read(id)).catch(() => undefined)
    if (again && reading.value?.document.id === id) reading.value = again
  }

  return reactive({ reading, openingId, open, refresh, close: () => (reading.value = null) })
}
