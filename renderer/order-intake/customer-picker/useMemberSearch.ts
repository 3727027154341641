import { useTimeoutFn } from '@vueuse/core'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { getMemberPage, type Member } from '../../api/members'
import { isMobile } from '../../common/values/isMobile'
import { usePagedList } from '../../common/lists/usePagedList'
import { isNamedBy } from '../../members/isNamedBy'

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

  /** The members in the list. Choosing one doesn't change their order, so that no row moves under the pointer. */
  const members = shallowRef<readonly Member[]>([])
  function list(rows: readonly Member[]): void {
    const kept = chosen.value
    members.value = !kept || rows.some(({ member_id }) => member_id === kept.member_id) ? rows : [kept, ...rows]
  }

  /** The members found by what is typed now; undefined until that answer is there. */
  const matches = computed(() => {
    const { answered, rows } = found
    // After a failure the list is empty, though `answered` is still the answer before.
    return typed.value && typed.value === answered?.keyword && rows === answered.data ? rows : undefined
  })

  /** The member to whom the arrow keys have moved. */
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
   * The member whom Enter and the button "确定" take. While something is typed, it isn't the one chosen before. If
   * several are found, the clerk has to choose: an Enter that was meant to search for a name mustn't take the first
   * person who has it.
   */
  const marked = computed(() => {
    if (reached.value || !typed.value) return reached.value ?? chosen.value
    return (matches.value?.length === 1 && matches.value.find(one => isNamedBy(typed.value, one))) || null
  })

  /**
   * Whether "确定" can be pressed: a member is marked, or the search for the typed text has no answer yet. A press waits
   * for that answer, so that it isn't lost on a slow line.
   */
  const isAnybodyMeant = computed(() => marked.value !== null || (typed.value !== '' && !matches.value))

  /** The typed number if no member has it. Then it is a guest's. */
  const unknownMobile = computed(() => (matches.value?.length === 0 && isMobile(typed.value) ? typed.value : ''))

  let running = found.search()

  function search(): Promise<void> {
    pause.stop()
    return (running = found.search())
  }

  /** Whether the typed text was searched for already. After a failure it is searched for again. */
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
    // Until the search for the typed text is answered, the list is the former one, and nobody in it is meant.
    if (typed.value && !matches.value) return
    const at = members.value.findIndex(({ member_id }) => member_id === marked.value?.member_id)
    reached.value = (at < 0 ? found.rows[0] : members.value[at + steps]) ?? marked.value
  }

  /** The member whom Enter means. If it comes before the list has loaded, as from a scanner, the list is awaited. */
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
