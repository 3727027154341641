import { useTimeoutFn } from '@vueuse/core'
import { shallowRef, watch, type Ref } from 'vue'

/** A state that is passed through many times an hour: it is shown only when it lasts. */
export function useSteady<T>(source: () => T, isPassing: (value: T) => boolean, patience = 500): Readonly<Ref<T>> {
  const shown = shallowRef(source())
  const show = () => {
    shown.value = source()
  }
  const later = useTimeoutFn(show, patience, { immediate: false })
  watch(source, value => {
    later.stop()
    if (isPassing(value)) later.start()
    else show()
  })
  return shown
}
