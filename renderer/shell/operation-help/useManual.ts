import { computed, ref, shallowRef, watch } from 'vue'
import {
  getKnowledgeCatalog,
  getKnowledgeDetail,
  getKnowledgeOptions,
  type KnowledgeCategory,
  type KnowledgeDocument,
} from '../../api/knowledge'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'
import { useAuthStore } from '../../core/useAuthStore'
import { filterArticles, isManualArticle, manualCategories } from './manual'

/** The operation manual that the platform publishes for this kind of site, loaded anew whenever it is opened. */
export function useManual() {
  const auth = useAuthStore()
  const storeId = computed(() => (auth.workspaceType === 'FACTORY' ? 0 : auth.currentStoreId))

  const manualOpen = ref(false)
  const manualKeyword = ref('')
  const categories = shallowRef<KnowledgeCategory[]>([])
  const documents = shallowRef<KnowledgeDocument[]>([])
  const articles = computed(() => filterArticles(documents.value, manualKeyword.value))
  const loadError = ref('')
  const list = useLatest()

  const selectedId = ref(0)
  const detail = shallowRef<KnowledgeDocument | null>(null)
  const detailError = ref('')
  const article = useLatest()

  async function openManual(keyword: string): Promise<void> {
    select(0)
    manualKeyword.value = keyword
    manualOpen.value = true
    await loadManual()
  }

  async function loadManual(): Promise<void> {
    loadError.value = ''
    documents.value = []
    try {
      const found = await list.latest(async () => {
        const manual = manualCategories((await getKnowledgeOptions()).categories)
        return { manual, rows: (await Promise.all(manual.map(({ id }) => loadCategory(id)))).flat() }
      })
      if (!found) return
      categories.value = found.manual
      documents.value = found.rows.filter(row => isManualArticle(row, auth.capabilityVersion))
      const [first] = articles.value
      if (first) await selectDocument(first.id)
    } catch (error) {
      loadError.value = errorText(error, '操作手册加载失败，请稍后重试')
    }
  }

  async function loadCategory(categoryId: number): Promise<KnowledgeDocument[]> {
    const rows: KnowledgeDocument[] = []
    for (let page = 1, lastPage = 1; page <= lastPage; page++) {
      const answer = await getKnowledgeCatalog({
        page,
        limit: 50,
        store_id: storeId.value,
        category_id: categoryId,
      })
      rows.push(...answer.data)
      lastPage = answer.last_page ?? 1
    }
    return rows
  }

  async function selectDocument(id: number): Promise<void> {
    select(id)
    try {
      detail.value = (await article.latest(() => getKnowledgeDetail(id, storeId.value))) ?? detail.value
    } catch (error) {
      detailError.value = errorText(error, '文章加载失败，请稍后重试')
    }
  }

  function select(id: number): void {
    article.drop()
    selectedId.value = id
    detail.value = null
    detailError.value = ''
  }

  watch(articles, shown => {
    if (selectedId.value && !shown.some(({ id }) => id === selectedId.value)) select(0)
  })

  watch([() => auth.workspaceType, () => auth.capabilityVersion, storeId], () => {
    list.drop()
    select(0)
    categories.value = []
    documents.value = []
    manualOpen.value = false
  })

  return {
    manualOpen,
    manualKeyword,
    categories,
    articles,
    loading: list.loading,
    loadError,
    selectedId,
    detail,
    detailLoading: article.loading,
    detailError,
    openManual,
    loadManual,
    selectDocument,
  }
}
