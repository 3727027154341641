import type { UpdateContext, UpdateRelease } from '../../../bridge/desktop-api'
import { callPublicApi } from '../callPublicApi'
import { publicApiBaseUrl } from '../settings'

export interface UpdateCheckResult {
  has_update: boolean
  force_update: boolean
  /** Without an update this may be the installed version's release, with what it has brought. */
  release: UpdateRelease | null
}

/** Asks whether a newer release exists for this installation. */
export async function checkPosUpdate(context: UpdateContext): Promise<UpdateCheckResult> {
  if (context.isPackaged && !publicApiBaseUrl().startsWith('https:')) {
    throw new Error('生产客户端更新接口必须使用 HTTPS')
  }
  return callPublicApi('laundry/pos/update/check', '检查更新失败', {
    current_version: context.appVersion,
    current_version_code: context.versionCode,
    channel: context.channel,
    platform: 'WIN32',
    arch: context.arch,
    package_type: context.packageType,
    installation_id: context.installationId,
  })
}
