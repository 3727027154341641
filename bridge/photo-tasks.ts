import type { CameraPhotoTask } from './desktop-api'

/**
 * Whether a photo is still to be uploaded, or to be deleted here afterwards. A photo whose file is gone doesn't count,
 * since it can't be uploaded any more: people delete the file when its garment no longer exists.
 */
export const isUnfinished = ({ status, last_error_code }: CameraPhotoTask) =>
  status !== 'completed' && last_error_code !== 'LOCAL_FILE_MISSING'
