import { ElMessage } from 'element-plus'
import type { IJodit } from 'jodit/types/types'
import { reactive, ref } from 'vue'
import { keepForeignPictures, uploadContentFile } from '../../api/marketing'
import { errorText } from '../../common/values/errorText'
import { resolveImageUrl } from '../../core/resolveImageUrl'

/**
 * The picture in a `data:` address, which the page isn't allowed to fetch. The address may be empty if the picture
 * hadn't loaded when it was copied.
 */
function fileIn(address: string): File {
  const [, type, text] = /^data:([^;,]*);base64,(.*)$/s.exec(address) ?? []
  if (!text) throw new Error('图片上传失败')
  const bytes = Uint8Array.from(atob(decodeURIComponent(text)), letter => letter.charCodeAt(0))
  return new File([bytes], '粘贴的图片', { type })
}

const isForeign = (address: string) => /^https?:/.test(address) && !address.startsWith(resolveImageUrl('/'))

/** Uploads the pictures of a pasted text. Else they would stay megabytes of text, or on somebody else's server. */
export function usePastedPictures() {
  const count = ref(0)
  const onTheirWay = new WeakSet<HTMLImageElement>()
  /** Address after the upload, by the pasted one, which an undo brings back. */
  const stored = new Map<string, string>()

  async function during(work: () => Promise<unknown>): Promise<void> {
    count.value++
    try {
      await work()
    } catch (error) {
      ElMessage.error({ message: errorText(error, '图片上传失败'), grouping: true })
    } finally {
      count.value--
    }
  }

  async function insertOne(editor: IJodit, file: File): Promise<void> {
    // The editor was closed meanwhile.
    if (editor.isInDestruct) return
    const { url } = await uploadContentFile(file)
    if (!editor.isInDestruct) editor.s.insertNode(editor.createInside.element('img', { src: url }))
  }

  /** Inserts pasted or dropped picture files in their order. If one is refused, the others still follow. */
  const insert = (editor: IJodit, files: File[]) =>
    during(async () => {
      for (const file of files.filter(({ type }) => type.startsWith('image/'))) {
        await during(() => insertOne(editor, file))
      }
    })

  /** Uploads a pasted picture. If that fails, the picture is removed, so that it isn't saved as text. */
  async function store(editor: IJodit, picture: HTMLImageElement): Promise<void> {
    onTheirWay.add(picture)
    const pasted = picture.src
    try {
      const url = stored.get(pasted) ?? (await uploadContentFile(fileIn(pasted))).url
      stored.set(pasted, url)
      picture.src = url
    } catch (error) {
      picture.remove()
      throw error
    } finally {
      editor.synchronizeValues()
    }
  }

  async function copyForeign(editor: IJodit, pictures: HTMLImageElement[]): Promise<void> {
    const copies = await keepForeignPictures(pictures.map(({ src }) => src))
    for (const picture of pictures) picture.src = copies[picture.src] ?? picture.src
    editor.synchronizeValues()
  }

  /** Called after a paste: uploads the pictures in it. */
  async function keep(editor: IJodit): Promise<void> {
    const pictures = [...editor.editor.querySelectorAll('img')]
    const written = pictures.filter(picture => picture.src.startsWith('data:') && !onTheirWay.has(picture))
    const foreign = pictures.filter(({ src }) => isForeign(src))
    await Promise.all(written.map(picture => during(() => store(editor, picture))))
    if (foreign.length) await during(() => copyForeign(editor, foreign))
  }

  /** With the stored pictures in place of the pasted ones. */
  const linked = (markup: string) => [...stored].reduce((text, [pasted, url]) => text.replaceAll(pasted, url), markup)

  return reactive({ count, insert, keep, linked })
}
