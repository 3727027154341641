import { computed, reactive, ref } from 'vue'
import {
  addLaundryMemberLevel,
  editLaundryMemberLevel,
  getLaundryMemberLevels,
  type MemberLevel,
  type MemberLevelWrite,
} from '../../api/members'
import { carryOut } from '../../common/deeds/carryOut'
import { recordWriter } from '../../common/deeds/recordWriter'
import { usePagedList } from '../../common/lists/usePagedList'

export type LevelForm = Pick<MemberLevelWrite, 'level_name' | 'growth' | 'discount_percent' | 'remark'>

/** The back-end may send the numbers as texts. */
export const formOf = (level: MemberLevel | null): LevelForm => ({
  level_name: level?.level_name ?? '',
  growth: Number(level?.growth ?? 0),
  discount_percent: Number(level?.discount_percent ?? 100),
  remark: level?.remark || '',
})

/** The form has no benefits and gifts. Others edit these, so they are written back as they are stored by then. */
const bodyOf = (level: MemberLevel | null): MemberLevelWrite => ({
  ...formOf(level),
  level_benefits: level?.level_benefits ?? {},
  level_gifts: level?.level_gifts ?? {},
})

/** The site's member levels. */
export function useLevels() {
  const list = usePagedList(
    async () => {
      const data = await getLaundryMemberLevels()
      return { data, total: data.length }
    },
    { failure: '会员等级加载失败' },
  )
  void list.load()

  const saving = ref(false)

  /** Makes the function with which one dialog saves: the given level, or a new one. */
  function saver(level: MemberLevel | null) {
    const write = recordWriter(level?.level_id ?? 0, bodyOf(level), {
      lock: `member level ${level?.level_id ?? 0}`,
      read: async () => new Map((await getLaundryMemberLevels()).map(one => [one.level_id, bodyOf(one)])),
      add: addLaundryMemberLevel,
      edit: editLaundryMemberLevel,
    })
    return (form: LevelForm) =>
      carryOut({
        act: () => write({ ...bodyOf(level), ...form }),
        done: level ? '会员等级已保存' : '会员等级已新增',
        failure: '会员等级操作失败',
        name: `保存会员等级“${form.level_name}”`,
        busy: saving,
        // Not awaited, so that the dialog closes with the answer and not only with the new list.
        reload: () => void list.load(),
      })
  }

  return reactive({
    list,
    saving,
    /** The level that new members get. */
    defaultLevel: computed(() => list.rows.find(({ is_default, status }) => is_default === 1 && status === 1)),
    saver,
  })
}

export type Levels = ReturnType<typeof useLevels>
