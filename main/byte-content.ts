import { types } from 'node:util'

/** The bytes of a buffer, or of the part of it that a view covers; nothing for anything else. */
export function byteContent(value: unknown): Uint8Array | null {
  if (ArrayBuffer.isView(value)) return new Uint8Array(value.buffer, value.byteOffset, value.byteLength)
  return types.isAnyArrayBuffer(value) ? new Uint8Array(value) : null
}
