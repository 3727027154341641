import type { CameraPhotoScope, CameraPhotoTask } from '../../../bridge/desktop-api'
import { serverAddress } from '../../../bridge/server-address'
import { settings } from '../../core/settings'

/** The back-end's address as the host writes it. Photos for another back-end are never sent to this one. */
export const currentServerOrigin = serverAddress(settings.adminApiUrl) ?? settings.adminApiUrl

export const isOfThisServer = ({ server_origin }: CameraPhotoTask) =>
  !server_origin || server_origin === currentServerOrigin

/** Photos of older versions have no server, so they are looked up by the short form. */
export const taskScope = (task: CameraPhotoTask): CameraPhotoScope =>
  task.server_origin
    ? {
        serverOrigin: task.server_origin,
        siteId: task.site_id,
        workspaceType: task.workspace_type,
        workspaceId: task.workspace_id,
      }
    : { siteId: task.site_id, storeId: Number(task.store_id) }

export function sameScope(task: CameraPhotoTask, scope: CameraPhotoScope): boolean {
  const [type, id] = 'storeId' in scope ? ['STORE', scope.storeId] : [scope.workspaceType, scope.workspaceId]
  const isOfServer =
    'storeId' in scope || !task.server_origin || task.server_origin === (serverAddress(scope.serverOrigin) ?? '')
  return task.site_id === scope.siteId && task.workspace_type === type && task.workspace_id === id && isOfServer
}
