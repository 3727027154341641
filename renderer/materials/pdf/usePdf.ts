import type { PDFDocumentLoadingTask, PDFDocumentProxy, PDFWorker } from 'pdfjs-dist'
import { computed, onScopeDispose, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { openPdf, pdfFailure, sizeOf, startWorker, type PageSize } from './openPdf'

const bounded = (scale: number, most: number) => Math.min(most, Math.max(0.4, scale))

/** An open PDF, and the zoom and rotation in which its pages are shown. */
export function usePdf(read: () => Promise<Blob>, source: () => unknown, availableWidth: Ref<number>) {
  const pdf = shallowRef<PDFDocumentProxy | null>(null)
  const sizes = shallowRef<PageSize[]>([])
  const loading = ref(false)
  const error = ref('')
  const zoom = ref(1)
  const rotation = ref(0)
  const fitWidth = ref(true)
  let opening: PDFDocumentLoadingTask | undefined
  let worker: PDFWorker | undefined
  let newest = 0

  const turned = ({ width, height }: PageSize) =>
    rotation.value % 180 ? { width: height, height: width } : { width, height }
  /** Every page is fitted by its own width. */
  const scaleOf = (size: PageSize) =>
    fitWidth.value ? bounded(availableWidth.value / turned(size).width, 2.5) : zoom.value

  async function load(): Promise<void> {
    release()
    const number = newest
    loading.value = true
    error.value = ''
    zoom.value = 1
    rotation.value = 0
    fitWidth.value = true
    const ownWorker = (worker = startWorker())
    try {
      const bytes = await (await read()).arrayBuffer()
      if (number !== newest) return
      opening = openPdf(bytes, ownWorker)
      const document = await opening.promise
      if (number === newest) await showPages(document, number)
    } catch (reason) {
      if (number === newest) error.value = pdfFailure(reason)
    } finally {
      if (number === newest) loading.value = false
    }
  }

  /** Shows the pages as soon as the first one is known. The others have its size until all sizes have been read. */
  async function showPages(document: PDFDocumentProxy, number: number): Promise<void> {
    const count = document.numPages
    const first = count ? await sizeOf(document, 1) : null
    if (number !== newest || !first) return
    pdf.value = document
    sizes.value = Array.from({ length: count }, () => first)
    loading.value = false
    const all = [first]
    for (let page = 2; page <= count; page++) {
      all.push(await sizeOf(document, page))
      if (number !== newest) return
    }
    if (all.some(({ width, height }) => width !== first.width || height !== first.height)) sizes.value = all
  }

  function release(): void {
    newest++
    const ended = worker
    void Promise.resolve(opening?.destroy())
      .catch(() => {})
      .then(() => ended?.destroy())
    opening = worker = undefined
    pdf.value = null
    sizes.value = []
  }
  onScopeDispose(release)
  watch(source, load, { immediate: true })

  const displayScale = computed(() => (sizes.value[0] ? scaleOf(sizes.value[0]) : 1))

  return reactive({
    pdf,
    loading,
    error,
    rotation,
    fitWidth,
    displayScale,
    pages: computed(() =>
      sizes.value.map((size, at) => {
        const scale = scaleOf(size)
        const { width, height } = turned(size)
        return { number: at + 1, scale, width: Math.floor(width * scale), height: Math.floor(height * scale) }
      }),
    ),
    load,
    changeZoom(step: number): void {
      zoom.value = bounded(displayScale.value + step, 3)
      fitWidth.value = false
    },
    fitToWidth: () => (fitWidth.value = true),
    rotate: () => (rotation.value = (rotation.value + 90) % 360),
  })
}

export type Pdf = ReturnType<typeof usePdf>
