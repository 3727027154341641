// The camera settings of this computer, which both workbenches read and write.

export const cameraSettingsStorageKey = 'laundry-pos-camera-settings-v1'

export const cameraShortcutActions = [
  'capture',
  'retakePrevious',
  'reconnect',
  'deletePrevious',
  'completeItem',
] as const
export type CameraShortcutAction = (typeof cameraShortcutActions)[number]
export type CameraShortcuts = Record<CameraShortcutAction, string>

export const shortcutActionLabel: Record<CameraShortcutAction, string> = {
  capture: '拍照',
  retakePrevious: '重拍上一张',
  reconnect: '重新连接摄像头',
  deletePrevious: '删除上一张',
  completeItem: '完成当前衣物',
}

export const defaultShortcuts: Readonly<CameraShortcuts> = {
  capture: 'Space',
  retakePrevious: 'R',
  reconnect: 'F2',
  deletePrevious: 'Delete',
  completeItem: 'Enter',
}

/**
 * For each quality: the size that the camera is asked for, which is also the largest size of a photo, and the quality
 * of the JPEG.
 */
export const photoProfiles = {
  standard: { width: 1280, height: 720, jpeg: 0.82, label: '标准 1280×720' },
  high: { width: 1920, height: 1080, jpeg: 0.92, label: '高清 1920×1080' },
}
export type PhotoQuality = keyof typeof photoProfiles

export interface CameraSettings {
  version: 1
  /** Empty: the system's default camera. */
  deviceId: string
  quality: PhotoQuality
  autoConnect: boolean
  shortcuts: CameraShortcuts
}

export const defaultCameraSettings = (): CameraSettings => ({
  version: 1,
  deviceId: '',
  quality: 'standard',
  autoConnect: true,
  shortcuts: { ...defaultShortcuts },
})

/** A plain copy, with defaults for what is missing. */
export function cameraSettingsSnapshot({ deviceId, quality, autoConnect, shortcuts }: CameraSettings): CameraSettings {
  const entries = cameraShortcutActions.map(action => [action, String(shortcuts[action] || defaultShortcuts[action])])
  return {
    version: 1,
    deviceId: String(deviceId || ''),
    quality: quality === 'high' ? 'high' : 'standard',
    autoConnect: !!autoConnect,
    shortcuts: Object.fromEntries(entries) as CameraShortcuts,
  }
}

/** Reads whatever is stored. One invalid shortcut discards all settings: nobody knows what else is wrong. */
export function parseCameraSettings(value: unknown): CameraSettings {
  if (typeof value !== 'object' || value === null) return defaultCameraSettings()
  const { deviceId, quality, autoConnect, shortcuts } = value as Record<string, unknown>
  const parsed = cameraSettingsSnapshot({
    version: 1,
    deviceId: typeof deviceId === 'string' ? deviceId : '',
    quality: quality === 'high' ? 'high' : 'standard',
    autoConnect: typeof autoConnect === 'boolean' ? autoConnect : true,
    shortcuts: { ...defaultShortcuts, ...(typeof shortcuts === 'object' ? shortcuts : {}) },
  })
  return validateCameraShortcuts(parsed.shortcuts).length ? defaultCameraSettings() : parsed
}

export function loadCameraSettings(): CameraSettings {
  try {
    const stored = localStorage.getItem(cameraSettingsStorageKey)
    return stored === null ? defaultCameraSettings() : parseCameraSettings(JSON.parse(stored))
  } catch {
    try {
      localStorage.removeItem(cameraSettingsStorageKey)
    } catch {
      // The entry stays. It can't be read at the next start either, which then uses the defaults again.
    }
    return defaultCameraSettings()
  }
}

const namedKeys = ['Space', 'Enter', 'Escape', 'Delete']
const isKey = (key: string) => /^([A-Z0-9]|F[1-9]|F1[0-2])$/.test(key) || namedKeys.includes(key)
const modifiers = ['Ctrl', 'Alt', 'Shift']

/**
 * The shortcut for a pressed key, by its place on the keyboard and not by what it types. Null for keys that can't be a
 * shortcut.
 */
export function shortcutFromEvent(
  event: Pick<KeyboardEvent, 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'>,
): string | null {
  const key = event.code.replace(/^(Key|Digit)(?=.$)/, '')
  if (event.metaKey || !isKey(key)) return null
  const held = [event.ctrlKey, event.altKey, event.shiftKey]
  return [...modifiers.filter((_, at) => held[at]), key].join('+')
}

function isSupportedShortcut(shortcut: string): boolean {
  const parts = shortcut.split('+')
  const held = parts.slice(0, -1)
  return isKey(parts.at(-1) ?? '') && held.join() === modifiers.filter(one => held.includes(one)).join()
}

const reservedShortcuts = ['Alt+F4', 'Ctrl+A', 'Ctrl+C', 'Ctrl+V', 'Ctrl+X', 'Ctrl+Y', 'Ctrl+Z']

/** What is wrong with the shortcuts, in words for the user. */
export function validateCameraShortcuts(shortcuts: Partial<CameraShortcuts>): string[] {
  const taken = new Set<string>()
  const problems = cameraShortcutActions.flatMap(action => {
    const shortcut = shortcuts[action]
    if (!shortcut) return ['所有操作都必须配置快捷键']
    const found = []
    if (!isSupportedShortcut(shortcut)) found.push(`${shortcut} 不是支持的快捷键`)
    if (reservedShortcuts.includes(shortcut)) found.push(`${shortcut} 是系统或编辑操作保留快捷键`)
    if (taken.has(shortcut)) found.push(`${shortcut} 被多个拍照操作重复使用`)
    taken.add(shortcut)
    return found
  })
  return [...new Set(problems)]
}

export const formatShortcut = (shortcut: string) => shortcut.replaceAll('+', ' + ')
