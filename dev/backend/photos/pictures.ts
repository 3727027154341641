import { randomUUID } from 'node:crypto'
import { type AdminRoutes, anyone, type App, type Call, Refusal } from '../frame'
import type { State } from '../state'

const kinds: Record<string, string> = { 'image/jpeg': 'jpg', 'image/png': 'png', 'image/webp': 'webp' }

export function pictureRoutes(app: App, admin: AdminRoutes, state: State) {
  admin.post('sys/image', anyone, async ({ body }: Call<{ file?: File }>) => {
    const kind = kinds[body.file?.type ?? '']
    if (!body.file || !kind) throw new Refusal('请选择 JPG 或 PNG 图片')
    const url = `upload/image/${randomUUID()}.${kind}`
    state.pictures.set(url, body.file)
    return { url }
  })

  app.get('/upload/*', async c => {
    const picture = state.pictures.get(c.req.path.slice(1))
    if (!picture) return c.notFound()
    return c.body(await picture.arrayBuffer(), 200, { 'content-type': picture.type })
  })
}
