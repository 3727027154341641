import { useLocalStorage, type UseStorageOptions } from '@vueuse/core'

/** A list that outlives the program. Each change is written at once. If it can't be read back, it is empty. */
export const keptList = <Entry>(key: string) =>
  useLocalStorage<Entry[]>(`laundry.pos.${key}`, [], {
    shallow: true,
    flush: 'sync',
    listenToStorageChanges: false,
    writeDefaults: false,
    serializer: { read: readList, write: entries => JSON.stringify(entries) },
  } satisfies UseStorageOptions<Entry[]>)

function readList(text: string) {
  try {
    const list: unknown = JSON.parse(text)
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
