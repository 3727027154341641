/** Readings of records that are written meanwhile. */
export function freshReads() {
  let writes = 0

  /** What was asked for before a write ended may hold what was there before it, and is asked for again. */
  async function read<T>(request: () => Promise<T>): Promise<T> {
    const before = writes
    const answer = await request()
    return before === writes ? answer : read(request)
  }

  return { read, written: () => void writes++ }
}
