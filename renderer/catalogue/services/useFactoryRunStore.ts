import { ElMessage } from 'element-plus'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { batchFactoryServiceItems } from '../../api/catalogue'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmed } from '../../common/deeds/confirmThen'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { allServiceItemIds, setFactoryModeOneByOne } from './factoryRun'

interface Wanted {
  /** Missing: every service of the site. */
  ids?: number[]
  /** How many services are meant, for the question. */
  count: number
}

/** Sets many services to factory processing. The run continues when its tab is left, but ends with the login. */
export const useFactoryRunStore = defineStore('factoryRun', () => {
  const auth = useAuthStore()
  const { hasPermission } = usePermissionStore()
  /** How far the run is; undefined while there is none. */
  const run = ref<{ processed: number; target: number }>()
  /** Reads the list that is on the screen by the end of the run: the tab may have been opened anew meanwhile. */
  const reload = shallowRef<() => unknown>(() => {})

  async function setFactoryMode({ ids, count }: Wanted): Promise<void> {
    if (run.value) return
    const services = ids
      ? `当前页勾选的 ${count} 个服务项目`
      : `当前站点全部 ${count} 个服务项目（包含其他分类和未启用项目）`
    const isMeant = await confirmed({
      title: '确认工厂代洗配置',
      text: `确定将${services}设为工厂代洗吗？这会让后续开单默认走工厂；请先确认门店已配置合作工厂及服务映射。`,
      yes: '确认设置',
    })
    if (!isMeant || run.value) return

    const { token } = auth
    const goesOn = () => auth.token === token
    run.value = { processed: 0, target: count }
    const progress = run.value

    async function act() {
      if (hasPermission('laundry_service_item_batch_factory')) {
        return batchFactoryServiceItems(ids ? 'SELECTED' : 'ALL', ids)
      }
      const all = ids ?? (await allServiceItemIds())
      progress.target = all.length
      return setFactoryModeOneByOne(all, goesOn, () => progress.processed++)
    }
    let result: Awaited<ReturnType<typeof act>> | undefined
    await carryOut({
      act: async () => (result = await act()),
      failure: '批量设置工厂代洗失败',
      name: '批量设置工厂代洗',
      reload: () => reload.value(),
    })
    run.value = undefined
    if (!result || !goesOn()) return
    const { updated_count, failed_count = 0 } = result
    if (failed_count > 0) ElMessage.warning(`已设置 ${updated_count} 个，失败 ${failed_count} 个；请重试失败项目`)
    else ElMessage.success(`已设置 ${updated_count} 个服务项目为工厂代洗`)
  }

  return { run, reload, setFactoryMode }
})
