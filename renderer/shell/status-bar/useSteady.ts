import { useTimeoutFn } from '@vueuse/core'
import { shallowRef, watch, type Ref } from 'vue'

/** A state that checks pass through many times an hour: it is shown only when a check takes its time. */
export function useSteady<T>(source: () => T, isPassing: (value: T) => boolean): Readonly<Ref<T>> {
  const shown = shallowRef(source())
  const show = () => {
    shown.value = source()
  }
  const later = useTimeoutFn(show, 500, { immediate: false })
  watch(source, value => {
    later.stop()
    if (isPassing(value)) later.start()
    else show()
  })
  return shown
}
