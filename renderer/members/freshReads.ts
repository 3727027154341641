/** Readings of records that are written meanwhile. */
export function freshReads() {
  let writes = 0

  /**
   * What was asked for before a write ended may hold what was there before it, and is asked for again: in another way
   * when the request was a write itself.
   */
  async function read<T>(request: () => Promise<T>, again = request): Promise<T> {
    const before = writes
    const answer = await request()
    return before === writes ? answer : read(again)
  }

  return { read, written: () => void writes++ }
}
