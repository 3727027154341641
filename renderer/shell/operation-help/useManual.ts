import { computed, reactive, ref, watch } from 'vue'
import {
  getKnowledgeCatalog,
  getKnowledgeDetail,
  getKnowledgeOptions,
  type KnowledgeDocument,
} from '../../api/knowledge'
import { allRows } from '../../common/lists/allRows'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { manualCategories } from '../../common/manualCategories'
import { filterArticles, isManualArticle } from './manual'

/** The operation manual that the platform publishes for this kind of site, and the article that is read in it. */
export function useManual(keywordAtFirst: string) {
  const auth = useAuthStore()
  const siteKind = auth.capabilityVersion
  const storeId = auth.workspaceType === 'FACTORY' ? 0 : auth.currentStoreId

  const contents = useLoaded(async () => {
    const categories = manualCategories((await getKnowledgeOptions()).categories)
    const documents = (await Promise.all(categories.map(({ id }) => readCategory(id, storeId)))).flat()
    return { categories, documents: documents.filter(row => isManualArticle(row, siteKind)) }
  }, '操作手册加载失败，请稍后重试')

  const keyword = ref(keywordAtFirst)
  const articles = computed(() => filterArticles(contents.data?.documents ?? [], keyword.value))

  const selectedId = ref(0)
  const article = useLoaded(() => getKnowledgeDetail(selectedId.value, storeId), '文章加载失败，请稍后重试')

  /** Opens an article; 0 closes it. */
  function select(id: number): void {
    selectedId.value = id
    article.clear()
    if (id) void article.load()
  }

  async function load(): Promise<void> {
    await contents.load()
    select(articles.value[0]?.id ?? 0)
  }
  void load()

  watch(articles, shown => {
    if (selectedId.value && !shown.some(({ id }) => id === selectedId.value)) select(0)
  })

  return reactive({ contents, keyword, articles, selectedId, article, load, select })
}

export type Manual = ReturnType<typeof useManual>

const readCategory = (category_id: number, store_id: number): Promise<KnowledgeDocument[]> =>
  allRows(({ page }) => getKnowledgeCatalog({ page, limit: 50, store_id, category_id }))
