import type { CameraPhotoTask } from '../../../bridge/desktop-api'

/** A photo as a workbench shows it, whether it is on this computer or with the back-end. */
export interface PhotoCard {
  /** The photo id, or the back-end's id of a picture that came another way. */
  key: string
  /** Empty: there is nothing to show yet. */
  imageUrl: string
  timeLabel: string
  typeLabel: string
  statusLabel: string
  tone: 'success' | 'danger' | 'warning' | 'working' | 'plain'
  /** The record of a photo that isn't with the back-end yet. */
  task?: CameraPhotoTask
}
