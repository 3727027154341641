/**
 * Whether the option is a slot with another number than the one typed. 24 means CS2-024, though a list also finds
 * CS2-124 and CS2-240.
 */
function isOtherSlot(name: string, typed: string): boolean {
  const [, slot] = /^cs\d+-(\d+)$/.exec(name) ?? []
  const [, wanted] = /(?:^|-)(\d+)$/.exec(typed) ?? []
  return slot !== undefined && wanted !== undefined && Number(slot) !== Number(wanted)
}

/** 夹克 is the whole name of "夹克（FW12）" and of "夹克 / 长款", and only a part of 皮夹克 and of "夹克 T 恤". */
const isWhole = (name: string, typed: string) =>
  name.startsWith(typed) && !/^[\s.]*[\p{L}\p{N}]/u.test(name.slice(typed.length))

function fit(option: string, text: string): number {
  const [name, typed] = [option, text].map(one => one.trim().toLowerCase()) as [string, string]
  if (name === typed) return 3
  if (isWhole(name, typed)) return 2
  return isOtherSlot(name, typed) ? 0 : 1
}

/** Of all the options that a list has found for what was typed, those that fit it best. */
export function meantBy(typed: string, options: readonly string[]): string[] {
  const best = Math.max(1, ...options.map(option => fit(option, typed)))
  return options.filter(option => fit(option, typed) === best)
}
