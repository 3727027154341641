import { useTimeoutFn } from '@vueuse/core'
import { shallowRef, watch, type Ref } from 'vue'

/**
 * Hides states that only last for a moment, many times an hour. What `isPassing` names is shown only if it lasts for
 * `patience` milliseconds.
 */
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
