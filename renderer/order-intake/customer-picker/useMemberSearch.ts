import { useTimeoutFn } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { ref, shallowRef } from 'vue'
import { getMemberPage, type Member } from '../../api/members'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'

const pauseInTyping = 300

const without = (members: readonly Member[], { member_id }: Member) =>
  members.filter(member => member.member_id !== member_id)

/** Finds members by what is typed. The chosen one stays in the list, whatever is searched for next. */
export function useMemberSearch(customer: Member | null) {
  const keyword = ref('')
  const members = shallowRef<readonly Member[]>(customer ? [customer] : [])
  const chosen = shallowRef(customer)
  /** The row that Enter takes: the first one found, until the arrow keys move on. */
  const marked = shallowRef(customer)
  const failure = ref('')
  const { loading: searching, latest } = useLatest()
  const pause = useTimeoutFn(() => void search(), pauseInTyping, { immediate: false })

  /** What the list answers, or will; none after a failure, so that the same is asked again. */
  let asked: string | null = null
  let answer: Promise<Member[] | undefined>

  function search(): Promise<Member[] | undefined> {
    pause.stop()
    asked = keyword.value.trim()
    return (answer = find(asked))
  }

  /** The members found; nothing when that failed or another search took its place. */
  async function find(text: string): Promise<Member[] | undefined> {
    failure.value = ''
    try {
      const page = await latest(() => getMemberPage({ page: 1, limit: 20, keyword: text || undefined }))
      if (!page) return undefined
      const found = page.data ?? []
      const kept = chosen.value
      members.value = kept && without(found, kept).length === found.length ? [kept, ...found] : found
      marked.value = text ? (found[0] ?? null) : kept
      return found
    } catch (error) {
      asked = null
      failure.value = errorText(error, '会员搜索失败')
      ElMessage.error(failure.value)
      return undefined
    }
  }

  function type(text: string): void {
    keyword.value = text
    pause.stop()
    if (text.trim() === asked) return
    // Enter mustn't take a member who was found for another text.
    marked.value = null
    pause.start()
  }

  /** The field then shows the member in place of what was typed; the list stays. */
  function choose(member: Member): void {
    pause.stop()
    keyword.value = ''
    chosen.value = marked.value = member
  }

  function clear(): void {
    chosen.value = marked.value = null
    type('')
  }

  function addAndChoose(member: Member): void {
    members.value = [member, ...without(members.value, member)]
    choose(member)
  }

  function move(steps: 1 | -1): void {
    const at = members.value.findIndex(member => member === marked.value)
    marked.value = members.value[at + steps] ?? marked.value
  }

  /**
   * Whom Enter means. A scanner and a fast clerk are ahead of the list: they mean the one member that their text
   * finds. Of several the clerk has to see first which one it is.
   */
  async function meant(): Promise<Member | null> {
    const text = keyword.value.trim()
    if (marked.value || !text) return marked.value
    if (text !== asked) void search()
    const found = await answer
    return (text === keyword.value.trim() && found?.length === 1 && found[0]) || null
  }

  void search()
  return {
    keyword,
    members,
    chosen,
    marked,
    failure,
    searching,
    search,
    type,
    choose,
    clear,
    addAndChoose,
    move,
    meant,
  }
}
