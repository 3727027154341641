import axios, { AxiosError, AxiosHeaders } from 'axios'
import type { PhotoUploadAuthorization } from '../../api/photos'
import { ApiError, patiently } from '../../core/client'

/** Sends a photo directly to object storage, which accepts exactly what was signed. The login isn't sent there. */
export async function uploadCameraPhotoObject(
  { method, upload_url, headers }: PhotoUploadAuthorization,
  bytes: Uint8Array,
  onProgress: (percent: number) => void,
): Promise<void> {
  try {
    await patiently(patience =>
      axios.request({
        ...patience,
        method,
        url: upload_url,
        // Leaves out headers that weren't signed.
        headers: new AxiosHeaders(headers).setContentType(false, false).setAccept(false, false),
        data: new Blob([new Uint8Array(bytes)]),
        onUploadProgress(event) {
          patience.onUploadProgress?.(event)
          if (event.total) onProgress(Math.min(99, Math.round((event.loaded / event.total) * 100)))
        },
      }),
    )
  } catch (error) {
    throw new Error(failureText(error), { cause: error })
  }
}

function failureText(error: unknown): string {
  if (error instanceof ApiError) return 'OSS 上传超时'
  const response = error instanceof AxiosError && error.response
  return response ? `OSS 上传失败（HTTP ${response.status || '未知'}）` : 'OSS 上传网络连接失败'
}
