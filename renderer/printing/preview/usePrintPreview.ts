import { computed, reactive, ref } from 'vue'
import type { PrintDocument, PrintScope } from '../../../bridge/desktop-api'
import type { PrintDataEnvelope } from '../../api/printing'
import { useLoaded } from '../../common/useLoaded'
import { garmentQrImage } from '../garmentQrImage'
import { readLocalPrintConfig, roleOfTemplate } from '../printingClient'
import { toText } from './documentTexts'

const keyOf = ({ document_key, order_item_id }: PrintDocument, index: number) =>
  toText(document_key) || `${toText(order_item_id)}-${index}`

/** The documents of one print, the printer that will print them, and which of them are chosen. */
export function usePrintPreview(envelope: PrintDataEnvelope, scope: PrintScope) {
  // Settings that can't be read leave the preview without a printer, and so without a way to print.
  const printer = useLoaded(async () => (await readLocalPrintConfig(scope))[roleOfTemplate(envelope.template_code)], '')
  void printer.load()
  /** The pictures of the QR codes, in the order of the documents; empty where there is none. */
  const codes = useLoaded(() => Promise.all(envelope.documents.map(drawCode)), '')
  void codes.load()

  // Documents that share a key are chosen and dropped together.
  const chosenKeys = ref([...new Set(envelope.documents.map(keyOf))])
  const documents = computed(() =>
    envelope.documents.map((document, index) => ({
      document,
      key: keyOf(document, index),
      code: codes.data?.[index] ?? '',
    })),
  )
  /** Receipts are always printed as a whole. */
  const chosen = computed(() =>
    documents.value
      .filter(({ key }) => envelope.template_code === 'ORDER_RECEIPT' || chosenKeys.value.includes(key))
      .map(({ document }) => document),
  )

  return reactive({ printer, documents, chosenKeys, chosen })
}

async function drawCode({ qr_payload }: PrintDocument): Promise<string> {
  const payload = toText(qr_payload)
  return payload ? garmentQrImage(payload).catch(() => '') : ''
}
