import { randomUUID } from 'node:crypto'
import type { ContentFile } from '../../../renderer/api/marketing'
import { anyone, type Call, Refusal, type Routes } from '../frame'
import type { State } from '../state'

const kinds: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'video/mp4': 'mp4',
  'video/webm': 'webm',
}

/** Pictures and films in the texts of activities. */
export function contentFileRoutes({ admin }: Routes, state: State) {
  const files: (ContentFile & { site_id: number; type: string })[] = []
  admin.get('sys/ueditor', anyone, ({ account, query }): ContentFile[] =>
    files
      .filter(({ site_id, type }) => site_id === account.site_id && type.startsWith(`${query.kind}/`))
      .map(({ url, name }) => ({ url, name }))
      .reverse(),
  )
  admin.post('sys/ueditor', anyone, ({ account, body }: Call<{ file?: File }>): ContentFile => {
    const kind = kinds[body.file?.type ?? '']
    if (!body.file || !kind) throw new Refusal('不支持该文件类型')
    const path = `upload/editor/${randomUUID()}.${kind}`
    state.pictures.set(path, body.file)
    const file = { url: `${state.origin}/${path}`, name: body.file.name }
    files.push({ ...file, site_id: account.site_id, type: body.file.type })
    return file
  })
  // The real back-end copies pictures from other sites. This one never fetches addresses, so it has no copies.
  admin.put('sys/ueditor', anyone, (): Record<string, string> => ({}))
}
