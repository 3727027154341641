import { createHmac, randomBytes } from 'node:crypto'
import type {
  GarmentImage,
  PhotoUploadAuthorization,
  PhotoUploadAuthorizeRequest,
  PhotoUploadConfirmRequest,
} from '../../../renderer/api/photos'
import type { Account } from '../accounts/accounts'
import { mayRead } from '../factoryOrders/factoryOrders'
import { type Call, Refusal, type Routes } from '../frame'
import { type Garment, garmentOf } from '../orders/orders'
import type { State } from '../state'

type StoredPicture = Pick<GarmentImage, 'image_type'> & { att_id: number | string; description: string; sort: number }

const mayAdd = 'laundry_order_item_image_add'
const secret = randomBytes(16)
const signatureOf = (path: string) => createHmac('sha256', secret).update(path).digest('hex')

/** Photos are stored first, as an attachment or directly in object storage, and then added to a garment. */
export function garmentPhotoRoutes({ admin, app }: Routes, state: State) {
  admin.post(
    'laundry/order/item/:id/image',
    mayAdd,
    ({ account, id, body }: Call<StoredPicture | PhotoUploadConfirmRequest>): GarmentImage =>
      addPhoto(garmentOf(state, account, id).garment, body, state),
  )
  admin.del('laundry/order/item/:id/image/:imageId', 'laundry_order_item_image_delete', ({ account, id, params }) => {
    const { garment } = garmentOf(state, account, id)
    garment.images = garment.images?.filter(image => image.id !== Number(params.imageId))
  })
  admin.post(
    'laundry/order/item/:id/image/upload-authorize',
    mayAdd,
    ({ account, id, body }: Call<PhotoUploadAuthorizeRequest>): PhotoUploadAuthorization => {
      garmentOf(state, account, id)
      return authorize(body, state.origin)
    },
  )

  // The factory's photos are added to the store's garment, so that both sides see the same ones.
  admin.get(
    'laundry/factory/order/item/:id/image',
    'laundry_factory_order_item_image_list',
    ({ account, id }): GarmentImage[] => sentGarmentOf(state, account, id).images ?? [],
  )
  admin.post(
    'laundry/factory/order/item/:id/image',
    'laundry_factory_order_item_image_add',
    ({ account, id, body }: Call<PhotoUploadConfirmRequest>): GarmentImage =>
      addPhoto(sentGarmentOf(state, account, id), body, state),
  )
  admin.post(
    'laundry/factory/order/item/:id/image/upload-authorize',
    'laundry_factory_order_item_image_authorize',
    ({ account, id, body }: Call<PhotoUploadAuthorizeRequest>): PhotoUploadAuthorization => {
      sentGarmentOf(state, account, id)
      return authorize(body, state.origin)
    },
  )

  // Object storage: accepts every upload with a valid signature, without a login.
  app.put('/upload/photo/:name', async c => {
    const path = c.req.path.slice(1)
    if (c.req.header('x-signature') !== signatureOf(path) || c.req.header('content-type') !== 'image/jpeg') {
      return c.body(null, 403)
    }
    state.pictures.set(path, new File([await c.req.arrayBuffer()], path, { type: 'image/jpeg' }))
    return c.body(null, 200)
  })
}

/** A garment by its id in the factory order. */
function sentGarmentOf(state: State, account: Account, id: number): Garment {
  const order = state.factoryOrders.find(({ items }) => items.some(item => item.id === id))
  const sent = order && mayRead(state, account, order) && order.items.find(item => item.id === id)
  if (!sent) throw new Refusal('衣物不存在或无权操作', 404)
  return sent.garment
}

/** Adds a photo to a garment; confirming it several times adds it only once. */
function addPhoto(garment: Garment, body: StoredPicture | PhotoUploadConfirmRequest, state: State): GarmentImage {
  const images = (garment.images ??= [])
  const photo_id = 'photo_id' in body ? body.photo_id : undefined
  const known = images.find(image => photo_id && image.photo_id === photo_id)
  if (known) return known
  const paths = [...state.pictures.keys()]
  const att_id = 'att_id' in body ? Number(body.att_id) : paths.indexOf(body.oss_key) + 1
  const image_url = paths[att_id - 1]
  if (!image_url) throw new Refusal('照片尚未上传，请重新上传')
  const image = {
    id: att_id,
    att_id,
    image_url,
    image_type: body.image_type,
    photo_id,
    captured_at: 'captured_at' in body ? body.captured_at : undefined,
    create_time: Math.floor(Date.now() / 1000),
  }
  images.push(image)
  return image
}

function authorize({ photo_id, image_type }: PhotoUploadAuthorizeRequest, origin: string): PhotoUploadAuthorization {
  const oss_key = `upload/photo/${photo_id}.jpg`
  return {
    photo_id,
    image_type,
    oss_key,
    method: 'PUT',
    upload_url: `${origin}/${oss_key}`,
    headers: { 'content-type': 'image/jpeg', 'x-signature': signatureOf(oss_key) },
  }
}
