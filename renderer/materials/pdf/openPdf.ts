import { getDocument, GlobalWorkerOptions, PasswordException, PDFWorker, type PDFDocumentProxy } from 'pdfjs-dist'
import workerSrc from 'pdfjs-dist/build/pdf.worker.min.mjs?url'
import { errorText } from '../../common/values/errorText'

GlobalWorkerOptions.workerSrc = workerSrc

/** Starts the worker early, so that it is ready when the document has been read. */
export function startWorker(): PDFWorker {
  const worker = new PDFWorker()
  // If the worker is ended before it is ready, this promise is rejected. Nobody else listens to it until the document
  // has been read.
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

/** Size of a page at scale 1, not rotated. */
export async function sizeOf(pdf: PDFDocumentProxy, number: number): Promise<PageSize> {
  const page = await pdf.getPage(number)
  const { width, height } = page.getViewport({ scale: 1 })
  return { width, height }
}

export const pdfFailure = (error: unknown) =>
  error instanceof PasswordException
    ? '该 PDF 已加密，暂不支持在线查看'
    : errorText(error, 'PDF 文件读取失败，请稍后重试')
