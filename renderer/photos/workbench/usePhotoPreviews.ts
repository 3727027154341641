import { onScopeDispose, shallowReactive } from 'vue'
import type { CameraPhotoTask } from '../../../bridge/desktop-api'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { taskScope } from '../upload/photoScopes'

/** Pictures that are still on this computer, by photo id, as addresses for as long as the workbench is open. */
export function usePhotoPreviews() {
  const addresses = shallowReactive(new Map<string, string>())
  const asked = new Set<string>()
  const isClosed = useIsLeft()

  function keep(photoId: string, jpeg: Blob): void {
    asked.add(photoId)
    if (!isClosed()) addresses.set(photoId, URL.createObjectURL(jpeg))
  }

  /** Reads each picture only once, even if that fails. */
  async function read(task: CameraPhotoTask): Promise<void> {
    if (task.status === 'completed' || asked.has(task.photo_id)) return
    asked.add(task.photo_id)
    const bytes = await window.desktop?.readCameraPhoto(taskScope(task), task.photo_id).catch(() => undefined)
    if (bytes) keep(task.photo_id, new Blob([new Uint8Array(bytes)], { type: 'image/jpeg' }))
  }

  onScopeDispose(() => {
    for (const address of addresses.values()) URL.revokeObjectURL(address)
    addresses.clear()
  })

  return { addresses, keep, read }
}
