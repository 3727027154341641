/** Readings of records that are written meanwhile. */
export function freshReads() {
  let writes = 0

  /**
   * Asks again when a write has ended meanwhile, since the answer may hold what was there before it. `again` is for a
   * request that was a write itself.
   */
  async function read<T>(request: () => Promise<T>, again = request): Promise<T> {
    const before = writes
    const answer = await request()
    return before === writes ? answer : read(again)
  }

  return { read, written: () => void writes++ }
}
