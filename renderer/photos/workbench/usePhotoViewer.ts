import { computed, reactive, ref, shallowReactive } from 'vue'
import type { PhotoCard } from './photoCard'

/** The pictures of the cards, and the viewer over all of them. An address that failed isn't tried again. */
export function usePhotoViewer(cards: () => readonly PhotoCard[]) {
  const broken = shallowReactive(new Set<string>())
  /** The address that the viewer begins with; none: it is closed. */
  const viewed = ref<string | null>(null)
  const canShow = (address: string) => address !== '' && !broken.has(address)
  const addresses = computed(() => [...new Set(cards().map(({ imageUrl }) => imageUrl))].filter(canShow))

  return reactive({
    canShow,
    addresses,
    viewed,
    startIndex: computed(() => Math.max(0, addresses.value.indexOf(viewed.value ?? ''))),
    hide: (address: string) => void broken.add(address),
    open: (address: string) => void (viewed.value = address),
    close: () => void (viewed.value = null),
  })
}

export type PhotoViewer = ReturnType<typeof usePhotoViewer>
