import { useLocalStorage, type UseStorageOptions } from '@vueuse/core'

/** A list that outlives the program. Each change is written at once; what can't be read back is an empty one. */
export const keptList = <Entry>(key: string, keep: (entry: Entry) => unknown = entry => entry) =>
  useLocalStorage<Entry[]>(`laundry.pos.${key}`, [], {
    shallow: true,
    flush: 'sync',
    listenToStorageChanges: false,
    writeDefaults: false,
    serializer: { read: readList, write: entries => JSON.stringify(entries.map(keep)) },
  } satisfies UseStorageOptions<Entry[]>)

function readList(text: string) {
  try {
    const list: unknown = JSON.parse(text)
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
