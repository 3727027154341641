import { expect, test } from 'vitest'
import {
  defaultCameraSettings,
  defaultShortcuts,
  parseCameraSettings,
  shortcutFromEvent,
  validateCameraShortcuts,
} from './cameraSettings'

const settings = defaultCameraSettings()

test.each<[string, unknown, object]>([
  ['none', null, settings],
  ['without shortcuts', { quality: 'high', deviceId: 'a' }, { ...settings, quality: 'high', deviceId: 'a' }],
  ['of odd values', { quality: 'HIGH', autoConnect: 'false', deviceId: 7 }, settings],
  ['with a reserved shortcut', { quality: 'high', shortcuts: { capture: 'Ctrl+C' } }, settings],
  ['with one shortcut for two', { deviceId: 'a', shortcuts: { capture: 'Enter' } }, settings],
])('a stored record %s', (_, stored, expected) => {
  expect(parseCameraSettings(stored)).toEqual(expected)
})

const held = { ctrlKey: false, altKey: false, shiftKey: false, metaKey: false }

test.each([
  [{ code: 'KeyR' }, 'R'],
  [{ code: 'Digit2', shiftKey: true }, 'Shift+2'],
  [{ code: 'F5', shiftKey: true, ctrlKey: true, altKey: true }, 'Ctrl+Alt+Shift+F5'],
  [{ code: 'Space', metaKey: true }, null],
  [{ code: 'NumpadEnter' }, null],
  [{ code: 'ControlLeft', ctrlKey: true }, null],
  [{ code: 'F13' }, null],
])('%o is the shortcut %s', (press, shortcut) => {
  expect(shortcutFromEvent({ ...held, ...press })).toBe(shortcut)
})

test.each([
  ['Ctrl+Shift+F5', []],
  ['', ['所有操作都必须配置快捷键']],
  ['Shift+Ctrl+A', ['Shift+Ctrl+A 不是支持的快捷键']],
  ['Ctrl+Ctrl+A', ['Ctrl+Ctrl+A 不是支持的快捷键']],
  ['a', ['a 不是支持的快捷键']],
  ['Alt+F4', ['Alt+F4 是系统或编辑操作保留快捷键']],
  ['Delete', ['Delete 被多个拍照操作重复使用']],
])('photos on %j: %j', (capture, problems) => {
  expect(validateCameraShortcuts({ ...defaultShortcuts, capture })).toEqual(problems)
})
