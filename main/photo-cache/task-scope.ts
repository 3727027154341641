import type { CameraPhotoTask } from '../../bridge/desktop-api'
import { parsePhotoPath, serverKey } from './photo-path'
import type { PhotoScope } from './requests'

export const taskMatchesScope = (task: CameraPhotoTask, scope: PhotoScope) =>
  task.site_id === scope.siteId &&
  task.workspace_type === scope.workspaceType &&
  task.workspace_id === scope.workspaceId &&
  (!task.server_origin || !scope.serverOrigin || task.server_origin === scope.serverOrigin)

/** A photo without a server belongs to the first server that lists its workspace, unless its path names another one. */
export function claimTask(task: CameraPhotoTask, { serverOrigin }: PhotoScope): CameraPhotoTask {
  if (!serverOrigin || task.server_origin) return task
  const key = parsePhotoPath(task.relative_path)?.serverKey
  if (key && key !== serverKey(serverOrigin)) return task
  return { ...task, server_origin: serverOrigin, updated_at: new Date().toISOString() }
}
