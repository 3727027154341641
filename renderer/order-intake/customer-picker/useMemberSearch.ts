import { useTimeoutFn } from '@vueuse/core'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { getMemberPage, type Member } from '../../api/members'
import { isMobile } from '../../common/values/isMobile'
import { usePagedList } from '../../common/lists/usePagedList'

const pauseInTyping = 300

/** Finds members by what is typed. The chosen one stays in the list, whatever is searched for next. */
export function useMemberSearch(customer: Member | null) {
  const keyword = ref('')
  const typed = computed(() => keyword.value.trim())
  const chosen = shallowRef(customer)
  const found = usePagedList(async query => ({ ...(await getMemberPage(query)), keyword: query.keyword }), {
    limit: 20,
    filters: () => ({ keyword: typed.value || undefined }),
    failure: '会员搜索失败',
  })
  const pause = useTimeoutFn(() => void search(), pauseInTyping, { immediate: false })

  /** It changes with what is found only: a press on a row moves none under the pointer. */
  const members = shallowRef<readonly Member[]>([])
  function list(rows: readonly Member[]): void {
    const kept = chosen.value
    members.value = !kept || rows.some(({ member_id }) => member_id === kept.member_id) ? rows : [kept, ...rows]
  }

  /** The members found by what is typed now; undefined until that answer is there. */
  const matches = computed(() =>
    typed.value && typed.value === found.answered?.keyword && !found.failure ? found.rows : undefined,
  )

  /** Where the arrow keys have gone. */
  const reached = shallowRef<Member | null>(null)
  watch(
    () => found.rows,
    rows => {
      reached.value = null
      list(rows)
    },
    { flush: 'sync', immediate: true },
  )
  /**
   * The row that Enter and the button take. Whoever types has somebody else in mind than the member chosen before. Of
   * several people found the clerk has to point at the right one: whoever ends a name with Enter, to have it searched
   * for, mustn't get the first of its bearers.
   */
  const marked = computed(() => {
    if (reached.value || !typed.value) return reached.value ?? chosen.value
    return (matches.value?.length === 1 && matches.value[0]) || null
  })

  /**
   * Somebody can be chosen: the marked member, or whoever will be found by what is typed. A press isn't lost on a slow
   * line.
   */
  const isAnybodyMeant = computed(() => marked.value !== null || (typed.value !== '' && !matches.value))

  /** No member's number: that of a guest who has never been here. */
  const unknownMobile = computed(() => (matches.value?.length === 0 && isMobile(typed.value) ? typed.value : ''))

  let running = found.search()

  function search(): Promise<void> {
    pause.stop()
    return (running = found.search())
  }

  /** After a failure the same is searched for again. */
  const isAsked = () => !found.failure && typed.value === (found.applied?.keyword ?? '')

  function type(text: string): void {
    keyword.value = text
    reached.value = null
    pause.stop()
    if (!isAsked()) pause.start()
  }

  /** The field then shows the member in place of what was typed; the list stays. */
  function choose(member: Member): void {
    pause.stop()
    keyword.value = ''
    reached.value = null
    chosen.value = member
    list(members.value)
  }

  function clear(): void {
    chosen.value = null
    type('')
  }

  function move(steps: 1 | -1): void {
    const at = members.value.findIndex(({ member_id }) => member_id === marked.value?.member_id)
    reached.value = (at < 0 ? found.rows[0] : members.value[at + steps]) ?? marked.value
  }

  /** Whom Enter means. A scanner and a fast clerk are ahead of the list: they mean whom their text will find. */
  async function meant(): Promise<Member | null> {
    const text = typed.value
    if (marked.value || !text) return marked.value
    if (!isAsked()) void search()
    await running
    return text === typed.value ? marked.value : null
  }

  return reactive({
    keyword,
    found,
    members,
    chosen,
    marked,
    isAnybodyMeant,
    unknownMobile,
    search,
    type,
    choose,
    clear,
    move,
    meant,
  })
}
