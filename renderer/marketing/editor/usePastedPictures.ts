import { ElMessage } from 'element-plus'
import type { IJodit } from 'jodit/types/types'
import { reactive, ref } from 'vue'
import { keepForeignPictures, uploadContentFile } from '../../api/marketing'
import { errorText } from '../../common/values/errorText'
import { resolveImageUrl } from '../../core/resolveImageUrl'

/** What a data address holds; the page may not fetch it. Where a web page's picture was still to come, it holds none. */
function fileIn(address: string): File {
  const [, type, text] = /^data:([^;,]*);base64,(.*)$/s.exec(address) ?? []
  if (!text) throw new Error('图片上传失败')
  const bytes = Uint8Array.from(atob(decodeURIComponent(text)), letter => letter.charCodeAt(0))
  return new File([bytes], '粘贴的图片', { type })
}

const isForeign = (address: string) => /^https?:/.test(address) && !address.startsWith(resolveImageUrl('/'))

/** Pictures that come with a paste are stored, not kept as megabytes of text or on somebody else's computer. */
export function usePastedPictures() {
  const count = ref(0)
  const onTheirWay = new WeakSet<HTMLImageElement>()
  /** By what they were pasted as, which an undo brings back. */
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
    // Closed meanwhile.
    if (editor.isInDestruct) return
    const { url } = await uploadContentFile(file)
    if (!editor.isInDestruct) editor.s.insertNode(editor.createInside.element('img', { src: url }))
  }

  /** One after the other, as they were chosen; one that is refused holds up none behind it. */
  const insert = (editor: IJodit, files: File[]) =>
    during(async () => {
      for (const file of files.filter(({ type }) => type.startsWith('image/'))) {
        await during(() => insertOne(editor, file))
      }
    })

  /** A picture whose upload fails goes, rather than being saved as text. */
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

  /** After a paste. */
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
