import { computed, ref, shallowRef, watch } from 'vue'
import type { PrintDocument, PrinterRoleConfig, PrintScope } from '../../../bridge/desktop-api'
import type { PrintDataEnvelope } from '../../api/printing'
import { useLatest } from '../../common/useLatest'
import { garmentQrImage } from '../garmentQrImage'
import { readLocalPrintConfig, roleOfTemplate } from '../printing-client'
import { toText } from './documentTexts'

export interface PreviewSource {
  open: boolean
  envelope?: PrintDataEnvelope | null
  scope?: PrintScope | null
}

const keyOf = ({ document_key, order_item_id }: PrintDocument, index: number) =>
  toText(document_key) || `${toText(order_item_id)}-${index}`

/** The documents of one print, the printer that will print them, and which of them are chosen. */
export function usePrintPreview(source: () => PreviewSource) {
  const { loading, latest, drop } = useLatest()
  const printer = shallowRef<PrinterRoleConfig | null>(null)
  /** By the documents' places; empty where there is no picture. */
  const codes = shallowRef<string[]>([])
  const chosenKeys = ref<string[]>([])

  const documents = computed(
    () =>
      source().envelope?.documents.map((document, index) => ({
        document,
        key: keyOf(document, index),
        code: codes.value[index] ?? '',
      })) ?? [],
  )
  const chosenDocuments = computed(() =>
    documents.value
      .filter(({ key }) => source().envelope?.template_code === 'ORDER_RECEIPT' || chosenKeys.value.includes(key))
      .map(({ document }) => document),
  )

  async function load({ open, envelope, scope }: PreviewSource): Promise<void> {
    drop()
    // A closing dialog fades out with what it shows.
    if (!open) return
    printer.value = null
    codes.value = []
    chosenKeys.value = []
    if (!envelope || !scope) return
    // Documents that share a key are chosen and dropped together.
    chosenKeys.value = [...new Set(envelope.documents.map(keyOf))]
    const loaded = await latest(() => Promise.all([readLocalPrintConfig(scope), drawCodes(envelope.documents)]))
    if (!loaded) return
    const [config, images] = loaded
    printer.value = config[roleOfTemplate(envelope.template_code)]
    codes.value = images
  }

  // Settings that can't be read leave the preview without a printer, and so without a way to print.
  watch(
    [() => source().open, () => source().envelope, () => source().scope?.siteId, () => source().scope?.storeId],
    () => load(source()).catch(() => {}),
    { immediate: true },
  )

  return { loading, printer, documents, chosenKeys, chosenDocuments }
}

const drawCodes = (documents: PrintDocument[]) =>
  Promise.all(
    documents.map(({ qr_payload }) => {
      const payload = toText(qr_payload)
      return payload ? garmentQrImage(payload).catch(() => '') : ''
    }),
  )
