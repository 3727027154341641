import { computed, reactive, ref } from 'vue'
import {
  addLaundryMemberLevel,
  editLaundryMemberLevel,
  getLaundryMemberLevels,
  type MemberLevel,
  type MemberLevelWrite,
} from '../../api/members'
import { actOrFind, carryOut } from '../../common/carryOut'
import { usePagedList } from '../../common/usePagedList'

export type LevelForm = Pick<MemberLevelWrite, 'level_name' | 'growth' | 'discount_percent' | 'remark'>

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

  /** The given level, or a new one. */
  function save(level: MemberLevel | undefined, form: LevelForm): Promise<boolean> {
    const known = new Set(list.rows.map(({ level_id }) => level_id))
    const written = { ...form, level_benefits: level?.level_benefits ?? {}, level_gifts: level?.level_gifts ?? {} }
    return carryOut({
      act: () =>
        actOrFind<unknown>(
          () => (level ? editLaundryMemberLevel(level.level_id, written) : addLaundryMemberLevel(written)),
          async () =>
            (await getLaundryMemberLevels())
              .filter(({ level_id }) => (level ? level_id === level.level_id : !known.has(level_id)))
              .find(found => isSame(found, form)),
        ),
      done: level ? '会员等级已保存' : '会员等级已新增',
      failure: '会员等级操作失败',
      busy: saving,
      // The dialog closes with the answer, not with the new list.
      reload: () => void list.load(),
    })
  }

  return reactive({
    list,
    saving,
    /** The level of new members. */
    standard: computed(() => list.rows.find(({ is_default, status }) => is_default === 1 && status === 1)),
    save,
  })
}

const isSame = (level: MemberLevel, { level_name, growth, discount_percent, remark }: LevelForm) =>
  level.level_name === level_name &&
  Number(level.growth) === growth &&
  Number(level.discount_percent) === discount_percent &&
  (level.remark || '') === remark

export type Levels = ReturnType<typeof useLevels>
