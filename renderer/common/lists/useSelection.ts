import { computed, reactive, shallowReactive } from 'vue'

/** Ticked rows, known only by their ids. The selection therefore outlives a page, a filter or a reload. */
export function useSelection<Row, Id extends number | string = number>(idOf: (row: Row) => Id) {
  const ids = shallowReactive(new Set<Id>())
  const has = (row: Row) => ids.has(idOf(row))
  const hasAll = (rows: readonly Row[]) => rows.length > 0 && rows.every(has)

  function tick(rows: readonly Row[], isTicked: boolean): void {
    for (const row of rows) {
      if (isTicked) ids.add(idOf(row))
      else ids.delete(idOf(row))
    }
  }

  return reactive({
    ids,
    size: computed(() => ids.size),
    has,
    hasAll,
    toggle: (row: Row) => tick([row], !has(row)),
    toggleAll: (rows: readonly Row[]) => tick(rows, !hasAll(rows)),
    /** The ticked ones among these rows, in their order. */
    of: (rows: readonly Row[]) => rows.filter(has),
    clear: () => ids.clear(),
    /** Drops the ticks of rows that are no longer shown, such as one ticked while the next page was loading. */
    keep(rows: readonly Row[]): void {
      const shown = new Set(rows.map(idOf))
      for (const id of ids) if (!shown.has(id)) ids.delete(id)
    },
  })
}

export type Selection<Row> = ReturnType<typeof useSelection<Row>>
