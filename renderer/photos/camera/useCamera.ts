import { useEventListener } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { computed, nextTick, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import {
  cameraSettingsSnapshot,
  cameraSettingsStorageKey,
  loadCameraSettings,
  photoProfiles,
  type CameraSettings,
} from './cameraSettings'
import { toJpeg } from './photoJpeg'

export interface CameraDeviceOption {
  deviceId: string
  label: string
}

const takenText = '摄像头可能正被其他程序占用，请关闭占用程序后重试。'
const failureTexts = new Map([
  ['NotAllowedError', '摄像头权限未授权，请在系统设置中允许访问。'],
  ['NotFoundError', '没有检测到摄像头，可使用“导入图片”上传留证。'],
  ['NotReadableError', takenText],
])
const switchedOffText = '自动连接已关闭，请点击“连接摄像头”。'
const nameOf = (error: unknown) => (error instanceof Error ? error.name : '')
const stopTracks = (stream: MediaStream) => stream.getTracks().forEach(track => track.stop())

/** The camera of one workbench: its devices, its live picture and the settings in force. */
export function useCamera() {
  const settings = shallowRef(loadCameraSettings())
  const devices = shallowRef<CameraDeviceOption[]>([])
  const isDetecting = ref(false)
  const isPlaying = ref(false)
  /** Another program or the driver holds back the pictures, so the last one stands still. */
  const isMuted = ref(false)
  const error = ref('')
  const video = shallowRef<HTMLVideoElement | null>(null)
  let stream: MediaStream | undefined
  /** Goes up with every start and stop, so that a stream that comes too late is recognised. */
  let request = 0
  let isClosed = false

  function persistCameraSettings(value: CameraSettings): boolean {
    try {
      localStorage.setItem(cameraSettingsStorageKey, JSON.stringify(cameraSettingsSnapshot(value)))
      return true
    } catch {
      ElMessage.error('拍摄设置保存失败，请检查本机存储权限')
      return false
    }
  }

  function rememberDevice(deviceId: string): void {
    if (deviceId === settings.value.deviceId) return
    settings.value = { ...settings.value, deviceId }
    persistCameraSettings(settings.value)
  }

  /** The default camera may show the clerk instead of the garment, and stays chosen when the other one is back. */
  const tellDefault = () =>
    void ElMessage.warning({ message: '找不到所选摄像头，已改用默认摄像头，请核对画面', grouping: true })

  async function detectCameraDevices(notify = false): Promise<void> {
    if (!navigator.mediaDevices?.enumerateDevices) return
    isDetecting.value = true
    try {
      const found = await navigator.mediaDevices.enumerateDevices()
      devices.value = found
        .filter(({ kind, deviceId }) => kind === 'videoinput' && deviceId)
        .map(({ deviceId, label }, at) => ({ deviceId, label: label || `摄像头 ${at + 1}` }))
      const isListed = devices.value.some(({ deviceId }) => deviceId === settings.value.deviceId)
      if (devices.value.length && settings.value.deviceId && !isListed) {
        rememberDevice('')
        tellDefault()
      }
      if (notify) ElMessage.success(`检测到 ${devices.value.length} 个摄像头`)
    } catch {
      if (notify) ElMessage.error('摄像头设备检测失败，请检查系统权限')
    } finally {
      isDetecting.value = false
    }
  }

  function openStream(): Promise<MediaStream> {
    const { quality, deviceId } = settings.value
    const { width, height } = photoProfiles[quality]
    return navigator.mediaDevices.getUserMedia({
      audio: false,
      video: {
        width: { ideal: width },
        height: { ideal: height },
        deviceId: deviceId ? { exact: deviceId } : undefined,
      },
    })
  }

  /** Opens the chosen camera, or the system's default if that one is gone. */
  async function openAnyStream(isLate: () => boolean): Promise<MediaStream> {
    // The settings may forget it meanwhile, when the system reports that it is gone.
    const { deviceId } = settings.value
    try {
      return await openStream()
    } catch (failure) {
      const isGone = ['NotFoundError', 'OverconstrainedError'].includes(nameOf(failure))
      if (!isGone || !deviceId || isLate()) throw failure
      rememberDevice('')
      const opened = await openStream()
      if (!isLate()) tellDefault()
      return opened
    }
  }

  async function startCamera(): Promise<void> {
    if (!navigator.mediaDevices?.getUserMedia) {
      error.value = '当前环境不支持摄像头，可使用“导入图片”上传留证。'
      return
    }
    stopCamera()
    const ticket = request
    const isLate = () => isClosed || ticket !== request
    error.value = ''
    try {
      const opened = await openAnyStream(isLate)
      if (isLate()) return stopTracks(opened)
      stream = opened
      watchTrack(opened)
      await nextTick()
      if (!video.value) throw new Error('摄像头画面无法显示')
      video.value.srcObject = opened
      await video.value.play()
      if (isLate()) return
      isPlaying.value = true
      void detectCameraDevices()
      rememberDevice(runningDeviceId() || settings.value.deviceId)
    } catch (failure) {
      if (isLate()) return
      stopCamera()
      error.value = failureTexts.get(nameOf(failure)) ?? '摄像头连接失败，请检查设备连接或占用情况。'
    }
  }

  /**
   * Notices when the camera ends or sends nothing any more. Its last picture would stay on the screen, and a photo of
   * it would show the wrong garment.
   */
  function watchTrack(opened: MediaStream): void {
    const [track] = opened.getVideoTracks()
    if (!track) return
    const follow = () => {
      if (stream === opened) isMuted.value = track.muted
    }
    follow()
    track.addEventListener('mute', follow)
    track.addEventListener('unmute', follow)
    track.addEventListener('ended', () => stream === opened && unplugged())
  }

  const runningDeviceId = () => stream?.getVideoTracks()[0]?.getSettings().deviceId

  function stopCamera(): void {
    request++
    if (stream) stopTracks(stream)
    stream = undefined
    if (video.value) video.value.srcObject = null
    isPlaying.value = false
    isMuted.value = false
  }

  function unplugged(): void {
    stopCamera()
    error.value = '当前摄像头已断开。'
    if (settings.value.autoConnect) void startCamera()
  }

  async function handleCameraDeviceChange(): Promise<void> {
    const running = runningDeviceId()
    await detectCameraDevices()
    const isListed = devices.value.some(({ deviceId }) => deviceId === running)
    if (running && !isListed && running === runningDeviceId()) unplugged()
  }

  function selectCameraDevice(deviceId: string): void {
    rememberDevice(deviceId)
    void startCamera()
  }

  function switchCamera(): void {
    const at = devices.value.findIndex(({ deviceId }) => deviceId === settings.value.deviceId)
    const next = devices.value[(at + 1) % devices.value.length]
    if (next) selectCameraDevice(next.deviceId)
  }

  /** Called when a workbench opens. */
  async function connect(): Promise<void> {
    if (settings.value.autoConnect) await startCamera()
    else error.value = switchedOffText
  }

  /** Saves the settings and applies them. False if they couldn't be saved. */
  function applySettings(next: CameraSettings): boolean {
    const before = settings.value
    if (!persistCameraSettings(next)) return false
    settings.value = next
    if (!next.autoConnect) {
      stopCamera()
      error.value = switchedOffText
    } else if (!isPlaying.value || next.deviceId !== before.deviceId || next.quality !== before.quality) {
      void startCamera()
    }
    return true
  }

  const ready = computed(() => isPlaying.value && !isMuted.value)

  /** Takes the current picture. Undefined if there is none. */
  async function takePicture(): Promise<Blob | undefined> {
    const { videoWidth: width = 0, videoHeight: height = 0 } = video.value ?? {}
    if (!ready.value || !video.value || !width || !height) return undefined
    const jpeg = toJpeg(video.value, { width, height }, settings.value.quality)
    if (!jpeg) throw new Error('无法读取摄像头画面')
    return jpeg.catch(() => Promise.reject(new Error('照片生成失败，请重试')))
  }

  useEventListener(navigator.mediaDevices, 'devicechange', handleCameraDeviceChange)
  onScopeDispose(() => {
    isClosed = true
    stopCamera()
  })

  return reactive({
    settings,
    devices,
    isDetecting,
    ready,
    error: computed(() => (isMuted.value ? takenText : error.value)),
    /** Sets the element that shows the live picture; null removes it. */
    showIn: (element: unknown) => void (video.value = element instanceof HTMLVideoElement ? element : null),
    detectCameraDevices,
    startCamera,
    selectCameraDevice,
    switchCamera,
    connect,
    applySettings,
    takePicture,
  })
}

export type Camera = ReturnType<typeof useCamera>
