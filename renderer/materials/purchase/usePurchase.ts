import { ElMessage } from 'element-plus'
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import {
  createKnowledgeOrder,
  getKnowledgeDetail,
  getKnowledgeOrder,
  quoteKnowledgeOrder,
  type KnowledgeOrder,
} from '../../api/knowledge'
import { confirmed } from '../../common/deeds/confirmThen'
import { errorText } from '../../common/values/errorText'
import { isRefusal } from '../../core/client'
import type { DownloadIntent, Downloads } from '../download/useDownloads'
import { canRequestDownload, unknownFailure, type MaterialCard } from '../materialCard'
import type { Catalog } from '../useCatalog'
import { clearStoredCode } from './storedCodes'

export interface Payment {
  order: KnowledgeOrder
  material: MaterialCard
  intent: DownloadIntent
}

/** Part of the message with which the back-end refuses a second order while the first one is unpaid. */
const alreadyOrdered = '已有未过期待支付订单'

/** Downloads a document, after its purchase if it has to be paid for. */
export function usePurchase(catalog: Catalog, downloads: Downloads, changed: (documentId: number) => unknown) {
  const payment = shallowRef<Payment | null>(null)
  const preparingId = ref(0)
  /** Whether a download is being prepared or running. Then the buttons are locked: other requests could be ignored. */
  const isFetching = computed(() => Boolean(downloads.documentId || downloads.attachmentId || preparingId.value))

  /**
   * Aborted when the store changes or the screen is left: questions and dialogs belong to the store in which they were
   * opened.
   */
  let here = new AbortController()
  onScopeDispose(() => here.abort())
  watch(
    () => catalog.storeId,
    () => {
      here.abort()
      here = new AbortController()
      payment.value = null
    },
  )

  async function request(material: MaterialCard, attachmentId: number | null = null): Promise<void> {
    if (!canRequestDownload(material) || downloads.documentId || preparingId.value) return
    const intent = { documentId: material.id, attachmentId }
    if (material.canDownload) return downloads.start(intent, material.title)
    const { signal } = here
    preparingId.value = material.id
    try {
      const pending = Number(material.raw.pending_order_id)
      if (material.purchaseState === 'PENDING' && pending > 0) await resume(material, pending, intent, signal)
      else await buy(material, intent, signal)
    } catch (error) {
      if (!signal.aborted) ElMessage.error(errorText(error, unknownFailure))
    } finally {
      preparingId.value = 0
    }
  }

  /** Buys a document, or continues with an unpaid order: a colleague's, or one whose creation got no answer. */
  async function buy(material: MaterialCard, intent: DownloadIntent, until: AbortSignal): Promise<void> {
    const store = catalog.storeId
    const order = await newOrder(material, store, until).catch(error => openOrder(material.id, store, error))
    if (order) await show({ order, material, intent }, until)
  }

  /** Null if the user declines. */
  async function newOrder({ id, title }: MaterialCard, store: number, until: AbortSignal) {
    const { payable_amount } = await quoteKnowledgeOrder([id], store)
    if (until.aborted) return null
    const isSure = await confirmed({
      title: '购买资料',
      text: `确认购买「${title}」的下载权益？本次应付 ¥${payable_amount}。`,
      yes: '确认购买',
      no: '取消',
      until,
    })
    return isSure ? createKnowledgeOrder([id], store) : null
  }

  /** Finds the unpaid order that keeps a new one from being made. If there is none, the failure is passed on. */
  async function openOrder(id: number, store: number, error: unknown): Promise<KnowledgeOrder> {
    void catalog.list.refresh()
    void changed(id)
    if (isRefusal(error) && !errorText(error, '').includes(alreadyOrdered)) throw error
    const { purchase_state, pending_order_id } = await getKnowledgeDetail(id, store)
    if (purchase_state !== 'PENDING' || !Number(pending_order_id)) throw error
    return getKnowledgeOrder(Number(pending_order_id))
  }

  async function resume(material: MaterialCard, id: number, intent: DownloadIntent, until: AbortSignal): Promise<void> {
    const found = await getKnowledgeOrder(id)
    if (until.aborted) return
    if (found.order_status === 'PAID') return complete({ order: found, material, intent })
    if (found.order_status === 'PENDING') return show({ order: found, material, intent }, until)
    await catalog.list.refresh()
    await buy(material, intent, until)
  }

  async function show(next: Payment, until: AbortSignal): Promise<void> {
    if (!until.aborted) payment.value = next
    await catalog.list.refresh()
  }

  async function buyAgain(until: AbortSignal): Promise<void> {
    if (payment.value) await buy(payment.value.material, payment.value.intent, until)
  }

  /** The file that was asked for follows without another click, and without waiting for the list. */
  async function complete({ order, material, intent }: Payment): Promise<void> {
    clearStoredCode(order)
    payment.value = null
    ElMessage.success('支付成功，下载权益已开通')
    void catalog.list.refresh()
    void changed(material.id)
    await downloads.start(intent, material.title)
  }

  const finish = (order: KnowledgeOrder) => void (payment.value && complete({ ...payment.value, order }))

  /** Closes the payment and reads everything again: the order may have been paid since it was last checked. */
  function close(): void {
    if (payment.value) void changed(payment.value.material.id)
    payment.value = null
    void catalog.list.refresh()
  }

  return reactive({ payment, preparingId, isFetching, request, buyAgain, finish, close })
}

export type Purchase = ReturnType<typeof usePurchase>
