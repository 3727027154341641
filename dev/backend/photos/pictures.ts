import { randomUUID } from 'node:crypto'
import { anyone, type Call, Refusal, type Routes } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    /** Uploaded pictures by their path. */
    pictures: Map<string, File>
  }
}

export function seedPictures(state: State): void {
  state.pictures = new Map()
}

const kinds: Record<string, string> = { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/webp': 'webp' }

export function pictureRoutes({ admin, app }: Routes, state: State) {
  admin.post('sys/image', anyone, async ({ body }: Call<{ file?: File; is_attachment?: string }>) => {
    const kind = kinds[body.file?.type ?? '']
    if (!body.file || !kind) throw new Refusal('请选择 JPG 或 PNG 图片')
    const url = `upload/image/${randomUUID()}.${kind}`
    state.pictures.set(url, body.file)
    return { url, att_id: [...state.pictures.keys()].indexOf(url) + 1 }
  })

  app.get('/upload/*', async c => {
    const picture = state.pictures.get(c.req.path.slice(1))
    if (!picture) return c.notFound()
    return c.body(await picture.arrayBuffer(), 200, { 'content-type': picture.type })
  })
}
