import { computed, reactive, ref } from 'vue'
import {
  addLaundryMemberLevel,
  editLaundryMemberLevel,
  getLaundryMemberLevels,
  type MemberLevel,
  type MemberLevelWrite,
} from '../../api/members'
import { carryOut } from '../../common/carryOut'
import { changedFields, saveOver } from '../../common/saveOver'
import { sureWrite } from '../../common/sureWrite'
import { usePagedList } from '../../common/usePagedList'

export type LevelForm = Pick<MemberLevelWrite, 'level_name' | 'growth' | 'discount_percent' | 'remark'>

/** Numbers may come as texts. */
export const formOf = (level: MemberLevel): LevelForm => ({
  level_name: level.level_name,
  growth: Number(level.growth),
  discount_percent: Number(level.discount_percent),
  remark: level.remark || '',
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

  const carry = (act: () => Promise<unknown>, done: string) =>
    carryOut({
      act,
      done,
      failure: '会员等级操作失败',
      busy: saving,
      // The dialog closes with the answer, not with the new list.
      reload: () => void list.load(),
    })

  /** Lays what was edited over the level as it is now, with the benefits and gifts that others gave it. */
  const edit = ({ level_id }: MemberLevel, edits: Partial<LevelForm>) =>
    carry(
      () =>
        saveOver<MemberLevelWrite>(edits, {
          async read() {
            const level = (await getLaundryMemberLevels()).find(level => level.level_id === level_id)
            if (!level) throw new Error('该会员等级已不存在')
            const { level_benefits, level_gifts } = level
            return { ...formOf(level), level_benefits: level_benefits ?? {}, level_gifts: level_gifts ?? {} }
          },
          write: level => editLaundryMemberLevel(level_id, level),
        }),
      '会员等级已保存',
    )

  /** For one dialog: what an earlier try without an answer has made is found, and not made again. */
  function maker() {
    const known = new Set(list.rows.map(({ level_id }) => level_id))
    const write = sureWrite()
    return (form: LevelForm) =>
      carry(
        () =>
          write<unknown>(
            () => addLaundryMemberLevel({ ...form, level_benefits: {}, level_gifts: {} }),
            async () =>
              (await getLaundryMemberLevels()).find(
                level => !known.has(level.level_id) && !Object.keys(changedFields(form, formOf(level))).length,
              ),
          ),
        '会员等级已新增',
      )
  }

  return reactive({
    list,
    saving,
    /** The level of new members. */
    standard: computed(() => list.rows.find(({ is_default, status }) => is_default === 1 && status === 1)),
    edit,
    maker,
  })
}

export type Levels = ReturnType<typeof useLevels>
