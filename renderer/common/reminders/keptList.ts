import { useLocalStorage, type UseStorageOptions } from '@vueuse/core'

/** For what is spoken of later: whoever was away over a long holiday looks into the books. */
export const isRecent = ({ at }: { at: number }) => at > Date.now() - 7 * 24 * 3600 * 1000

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
