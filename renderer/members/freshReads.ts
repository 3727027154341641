/** Reads records that this screen also writes, without showing an answer from before a write. */
export function freshReads() {
  let writes = 0

  /**
   * If a write has ended while the answer was on its way, the answer may be older than the write: then it reads again.
   * Where `request` itself writes, `again` is what only reads.
   */
  async function read<T>(request: () => Promise<T>, again = request): Promise<T> {
    const before = writes
    const answer = await request()
    return before === writes ? answer : read(again)
  }

  return { read, written: () => void writes++ }
}
