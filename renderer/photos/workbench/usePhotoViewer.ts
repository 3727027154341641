import { reactive, shallowReactive, shallowRef } from 'vue'
import type { PhotoCard } from './photoCard'

/** The pictures of the cards, and the viewer over all of them. An address that failed isn't tried again. */
export function usePhotoViewer(cards: () => readonly PhotoCard[]) {
  const broken = shallowReactive(new Set<string>())
  /** What the open viewer shows. It stays as it is when a photo arrives, although the cards then change places. */
  const viewed = shallowRef<{ addresses: string[]; start: number } | null>(null)
  const canShow = (address: string) => address !== '' && !broken.has(address)

  function open(address: string): void {
    const addresses = [...new Set(cards().map(({ imageUrl }) => imageUrl))].filter(canShow)
    viewed.value = { addresses, start: addresses.indexOf(address) }
  }

  return reactive({
    canShow,
    viewed,
    hide: (address: string) => void broken.add(address),
    open,
    close: () => void (viewed.value = null),
  })
}

export type PhotoViewer = ReturnType<typeof usePhotoViewer>
