import { useEventListener } from '@vueuse/core'
import { onScopeDispose } from 'vue'
import { openLayers } from '../../common/input/openLayers'
import { charOf, recognise } from '../../common/input/scanRecognition'
import { isTextField, useStrayScans } from '../../common/input/scanTakers'
import { shortcutFromEvent, type CameraShortcutAction, type CameraShortcuts } from '../camera/cameraSettings'

interface Workbench {
  shortcuts: () => CameraShortcuts
  /** What can be done by key now. The first action whose shortcut was pressed is carried out. */
  actions: () => [CameraShortcutAction, () => unknown][]
  scan: (code: string) => void
}

/** How long to wait after a key that may begin a code: a scanner's next key comes sooner. */
const scannerPause = 80
const controls = 'input, textarea, select, button, [contenteditable], [role="button"], [role="combobox"]'

const isBehindDialog = () => openLayers().length > 0

/**
 * Gives each action of the workbench a key. A label can be scanned wherever the cursor is, and none of its characters,
 * nor its Enter, is taken for a shortcut.
 */
export function useWorkbenchKeys({ shortcuts, actions, scan }: Workbench): void {
  let awaited: ReturnType<typeof setTimeout> | undefined

  function press(event: KeyboardEvent): void {
    const { isFirst, endsCode } = recognise(event)
    clearTimeout(awaited)
    const isOfCode = event.key === 'Enter' ? endsCode : !isFirst
    if (!isOfCode) runShortcut(event, charOf(event).trim() !== '')
  }

  function take(code: string): void {
    // An open list would take the next key for a choice.
    const { activeElement } = document
    if (activeElement instanceof HTMLElement && !isTextField(activeElement)) activeElement.blur()
    scan(code)
  }

  function runShortcut(event: KeyboardEvent, canBeginCode: boolean): void {
    if (event.metaKey || event.repeat || isBehindDialog()) return
    if (event.target instanceof Element && event.target.closest(controls)) return
    const shortcut = shortcutFromEvent(event)
    const deed = actions().find(([action]) => shortcuts()[action] === shortcut)?.[1]
    if (!deed) return
    event.preventDefault()
    if (canBeginCode) awaited = setTimeout(deed, scannerPause)
    else deed()
  }

  /**
   * Takes the focus off every button that was pressed, the window's own included: on a button, keys aren't shortcuts.
   * This is done at once, or a dialog that opens would give the focus back to the button.
   */
  function leaveButton({ target }: Event): void {
    const button = target instanceof Element && target.closest('button')
    if (button && !isBehindDialog()) button.blur()
  }

  // If the scan can't be taken, the clerk has to know, or this garment's photo would be stored with the one before.
  useStrayScans(take, { refusal: '刚才扫描的衣物未选择，请先关闭窗口再重新扫描' })
  useEventListener(window, 'keydown', press, { capture: true })
  useEventListener(window, 'click', leaveButton, { capture: true })
  onScopeDispose(() => clearTimeout(awaited))
}
