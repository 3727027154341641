import { useTimeoutFn } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { computed, ref, shallowRef } from 'vue'
import { getMemberPage, type Member } from '../../api/members'
import { errorText } from '../../common/errorText'
import { isMobile } from '../../common/isMobile'
import { useLatest } from '../../common/useLatest'

const pauseInTyping = 300

/** Finds members by what is typed. The chosen one stays in the list, whatever is searched for next. */
export function useMemberSearch(customer: Member | null) {
  const keyword = ref('')
  const typed = computed(() => keyword.value.trim())
  const chosen = shallowRef(customer)
  const answered = shallowRef<{ text: string; found: readonly Member[] }>({ text: '', found: [] })
  const failure = ref('')
  const { loading: searching, latest } = useLatest()
  const pause = useTimeoutFn(() => void search(), pauseInTyping, { immediate: false })

  const found = computed(() => answered.value.found)
  const members = computed(() => {
    const kept = chosen.value
    return kept && !found.value.some(({ member_id }) => member_id === kept.member_id)
      ? [kept, ...found.value]
      : found.value
  })

  /** Where the arrow keys have gone. */
  const reached = shallowRef<Member | null>(null)
  /**
   * The row that Enter takes. Of several people found the clerk has to point at the right one: whoever ends a name
   * with Enter, to have it searched for, mustn't get the first of its bearers.
   */
  const marked = computed(() => {
    if (reached.value || !typed.value) return reached.value ?? chosen.value
    return (answered.value.text === typed.value && found.value.length === 1 && found.value[0]) || null
  })

  /** No member's number: that of a guest who has never been here. */
  const unknownMobile = computed(() =>
    answered.value.text === typed.value && !found.value.length && isMobile(typed.value) ? typed.value : '',
  )

  /** Whoever types has somebody else in mind than the member chosen before. */
  const isChoiceMeant = computed(() => chosen.value !== null && marked.value?.member_id === chosen.value.member_id)

  /** What was searched for last; nothing after a failure, so that the same is searched for again. */
  let asked: string | null = null
  let running: Promise<void>

  function search(): Promise<void> {
    pause.stop()
    asked = typed.value
    return (running = find(asked))
  }

  async function find(text: string): Promise<void> {
    failure.value = ''
    try {
      const page = await latest(() => getMemberPage({ page: 1, limit: 20, keyword: text || undefined }))
      if (!page) return
      answered.value = { text, found: page.data ?? [] }
      reached.value = null
    } catch (error) {
      asked = null
      failure.value = errorText(error, '会员搜索失败')
      ElMessage.error(failure.value)
    }
  }

  function type(text: string): void {
    keyword.value = text
    reached.value = null
    pause.stop()
    if (typed.value !== asked) pause.start()
  }

  /** The field then shows the member in place of what was typed; the list stays. */
  function choose(member: Member): void {
    pause.stop()
    keyword.value = ''
    reached.value = null
    chosen.value = member
  }

  function clear(): void {
    chosen.value = null
    type('')
  }

  function move(steps: 1 | -1): void {
    const at = members.value.findIndex(({ member_id }) => member_id === marked.value?.member_id)
    reached.value = (at < 0 ? found.value[0] : members.value[at + steps]) ?? marked.value
  }

  /** Whom Enter means. A scanner and a fast clerk are ahead of the list: they mean whom their text will find. */
  async function meant(): Promise<Member | null> {
    const text = typed.value
    if (marked.value || !text) return marked.value
    if (text !== asked) void search()
    await running
    return text === typed.value ? marked.value : null
  }

  void search()
  return {
    keyword,
    found,
    members,
    chosen,
    marked,
    isChoiceMeant,
    unknownMobile,
    failure,
    searching,
    search,
    type,
    choose,
    clear,
    move,
    meant,
  }
}
