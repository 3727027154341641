import { effectScope, watch } from 'vue'
import type { AccessibleStore } from '../../api/stores'
import { remindUntilRestart } from '../../common/remind'
import { storeLabel } from '../../common/storeLabel'
import { useAuthStore } from '../../core/useAuthStore'

/** Keeps the store to which a hold has moved the till: it is still there when the program is started again. */
const movedToKey = 'laundry.pos.moved-to'
/** Whoever signs in after the restart works in a store of their own. */
const moveTo = ({ id }: AccessibleStore) => `${useAuthStore().user.uid}:${id}`
let isSaid = false

/** A hold takes the till along to its own store, and whoever comes next is booked there, too. */
export function noteMove(store: AccessibleStore): void {
  localStorage.setItem(movedToKey, moveTo(store))
  sayMove(store)
}

/** For the counter that opens: what was said before a restart is gone, the till still elsewhere. */
export function remindOfMove(store: AccessibleStore): void {
  if (!isSaid && localStorage.getItem(movedToKey) === moveTo(store)) sayMove(store)
}

/** On every screen, until the store is changed again, if only because somebody else signs in. */
function sayMove(store: AccessibleStore): void {
  isSaid = true
  const auth = useAuthStore()
  const { close } = remindUntilRestart(`门店已随挂单切换为“${storeLabel(store)}”，后续订单也开在该店`)
  const end = () => {
    close()
    localStorage.removeItem(movedToKey)
  }
  effectScope(true).run(() => watch(() => auth.currentStoreId, end, { once: true, flush: 'sync' }))
}
