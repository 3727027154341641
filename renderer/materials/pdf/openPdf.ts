import { getDocument, GlobalWorkerOptions, PasswordException, PDFWorker, type PDFDocumentProxy } from 'pdfjs-dist'
import workerSrc from 'pdfjs-dist/build/pdf.worker.min.mjs?url'
import { errorText } from '../../common/values/errorText'

GlobalWorkerOptions.workerSrc = workerSrc
/** Started early, so that the worker gets ready while the document is on its way. */
export function startWorker(): PDFWorker {
  const worker = new PDFWorker()
  // A worker that is ended before it was ready rejects this promise, to which nobody listens until the document has
  // come.
  worker.promise.catch(() => {})
  return worker
}

const beside = (folder: string) => new URL(`pdf/${folder}/`, document.baseURI).href

export const openPdf = (bytes: ArrayBuffer, worker: PDFWorker) =>
  getDocument({
    data: new Uint8Array(bytes),
    worker,
    cMapUrl: beside('cmaps'),
    standardFontDataUrl: beside('standard_fonts'),
    wasmUrl: beside('wasm'),
    iccUrl: beside('iccs'),
  })

export interface PageSize {
  width: number
  height: number
}

/** At scale 1, upright. */
export async function sizeOf(pdf: PDFDocumentProxy, number: number): Promise<PageSize> {
  const page = await pdf.getPage(number)
  const { width, height } = page.getViewport({ scale: 1 })
  return { width, height }
}

export const pdfFailure = (error: unknown) =>
  error instanceof PasswordException
    ? '该 PDF 已加密，暂不支持在线查看'
    : errorText(error, 'PDF 文件读取失败，请稍后重试')
