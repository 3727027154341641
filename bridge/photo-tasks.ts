import type { CameraPhotoTask } from './desktop-api'

/**
 * A photo that exists on this computer only. One whose file is gone can't arrive any more, so nobody is asked to wait
 * for it: whoever takes a photo out of the folder, since its garment no longer exists, has settled it.
 */
export const isOnlyHere = ({ status, last_error_code }: CameraPhotoTask) =>
  status !== 'completed' && last_error_code !== 'LOCAL_FILE_MISSING'
