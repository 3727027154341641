// The one contract between the page and the computer. The host's handlers, the bridge script and the
// page all take their types from here.

declare global {
  /**
   * What the user would lose by signing out or closing the window now, in words for them. The host reads it before it
   * closes the window.
   */
  var lostByLeaving: string | undefined
}

export interface RuntimeInfo {
  appVersion: string
  shellVersion: string
  platform: string
  isPackaged: boolean
}

export interface AttachmentSaveResult {
  saved: boolean
  fileName: string | null
}

export interface RememberedLogin {
  username: string
  password: string
}

// ---- printing

export type PrinterRole = 'receipt' | 'washLabel' | 'garmentTag'
export type PrintTemplateCode = 'ORDER_RECEIPT' | 'WASH_LABEL' | 'GARMENT_TAG'

/** Whose printers these are: on this computer, each store of each site on each server has settings of its own. */
export interface PrintScope {
  server: string
  siteId: number
  storeId: number
}

export interface PrinterRoleConfig {
  deviceName: string
  enabled: boolean
  autoPrint: boolean
  copies: number
  paperWidthMm: number
  paperHeightMm: number
  showPrice: boolean
  showMobile: boolean
}

export interface PrintConfig extends Record<PrinterRole, PrinterRoleConfig> {
  version: 1
}

export interface SystemPrinter {
  name: string
  displayName: string
  description: string
  status: number
  isDefault: boolean
}

/** One document of the back-end's print data. A missing text is printed as an empty one. */
export interface PrintDocument {
  document_key?: string
  order_id?: number
  order_item_id?: number
  order_no?: string
  customer_name?: string
  customer_mobile?: string
  received_at?: number
  store?: { store_name?: string; store_short_name?: string }
  items?: { service_name?: string; variant_name?: string; wash_method_name?: string; final_price?: string }[]
  item_count?: number
  total_amount?: string
  pickup_code?: string
  item_position?: number
  item_code?: string
  qr_payload?: string
  pay_status?: string
  payable_amount?: string
  item?: {
    service_name?: string
    variant_name?: string
    wash_method_name?: string
    color?: string
    material?: string
    final_price?: string
    care?: string[]
    defects?: string[]
    remark?: string
  }
  rack?: { conveyor_name?: string; slot_code?: string; slot_no?: string | number }
}

export interface PrintJob {
  templateCode: PrintTemplateCode
  documents: PrintDocument[]
}

export interface PrintResult {
  success: boolean
  deviceName: string
  copies: number
  error?: string
}

// ---- updates

export interface UpdateContext {
  appVersion: string
  versionCode: number
  shellVersion: string
  platform: string
  isPackaged: boolean
  installationId: string
  channel: 'STABLE'
  arch: 'X64'
  packageType: 'NSIS'
}

export interface UpdateRelease {
  version: string
  version_code: number
  channel: string
  platform: string
  arch: string
  package_type: string
  release_level: 'NORMAL' | 'IMPORTANT'
  file_name: string
  file_url: string
  sha512: string
  file_size: number
  publisher_name: string
  title: string
  release_notes: { title: string; detail: string }[]
  published_at: number
}

export interface UpdateProgress {
  transferred: number
  total: number
  percent: number
  bytesPerSecond: number
}

export interface UpdateDownloadResult {
  version: string
  versionCode: number
  fileName: string
  verifiedPublisher: string
}

/** The failure of an installation that the user stopped by staying. It can be started again without a new download. */
export const installPostponed = '已取消安装；安装包已就绪，可稍后再安装'

// ---- photo cache

export type WorkspaceKind = 'STORE' | 'FACTORY'
export type PhotoTargetType = 'ORDER_ITEM' | 'FACTORY_ORDER_ITEM'
export type PhotoImageType = 'RECEIVE' | 'DEFECT' | 'BEFORE' | 'AFTER' | 'ABNORMAL' | 'OTHER'
export type CameraPhotoTaskStatus =
  | 'pending'
  | 'authorizing'
  | 'uploading'
  | 'uploaded'
  | 'confirming'
  | 'confirmed'
  | 'cleaning'
  | 'completed'
  | 'failed'
export type PhotoResumePoint = 'pending' | 'uploaded' | 'confirmed'

/** The short forms belong to photos that older versions of the program stored. */
export type CameraPhotoScope =
  | { serverOrigin: string; siteId: number; workspaceType: WorkspaceKind; workspaceId: number }
  | { siteId: number; storeId: number }

export type CameraPhotoSaveRequest =
  | {
      serverOrigin: string
      siteId: number
      workspaceType: WorkspaceKind
      workspaceId: number
      parentId: number
      targetType: PhotoTargetType
      targetId: number
      imageType: PhotoImageType
    }
  | { siteId: number; storeId: number; orderId: number; orderItemId: number; imageType: PhotoImageType }

export interface CameraPhotoTask {
  photo_id: string
  server_origin: string | null
  site_id: number
  workspace_type: WorkspaceKind
  workspace_id: number
  target_type: PhotoTargetType
  parent_id: number
  target_id: number
  store_id: number | null
  order_id: number | null
  order_item_id: number | null
  image_type: PhotoImageType
  relative_path: string
  mime_type: 'image/jpeg'
  file_size: number
  oss_key: string | null
  att_id: number | null
  server_image_id: number | null
  server_image_url: string | null
  status: CameraPhotoTaskStatus
  resume_from: PhotoResumePoint | null
  retry_count: number
  next_retry_at: string | null
  last_error_code: string | null
  last_error_message: string | null
  captured_at: string
  created_at: string
  updated_at: string
}

/**
 * Changes a photo's task only if it still has `expectedStatus`. An absent member leaves its field as it is, and null
 * clears it; only `retryCount` can't be cleared. A task that hasn't failed keeps no reason, resume point or retry time.
 */
export interface CameraPhotoTaskTransition {
  expectedStatus: CameraPhotoTaskStatus
  status: CameraPhotoTaskStatus
  resumeFrom?: PhotoResumePoint | null
  ossKey?: string | null
  attId?: number | null
  serverImageId?: number | null
  serverImageUrl?: string | null
  retryCount?: number | null
  nextRetryAt?: string | null
  lastErrorCode?: string | null
  lastErrorMessage?: string | null
}

export interface CameraCacheInfo {
  directory: string
  writable: boolean
  availableBytes: number
  /** Photos still to be uploaded or deleted here, counted as in the question when the program is closed. */
  pendingPhotos: number
  pendingBytes: number
}

// ---- the operations

export interface DesktopApi {
  getRuntimeInfo(): Promise<RuntimeInfo>
  minimizeWindow(): Promise<void>
  toggleMaximizeWindow(): Promise<boolean>
  closeWindow(): Promise<void>
  openExternal(address: string): Promise<void>
  writeClipboardText(text: string): Promise<void>
  saveKnowledgeAttachment(fileName: string, content: ArrayBuffer | Uint8Array): Promise<AttachmentSaveResult>
  readRememberedLogin(server: string): Promise<RememberedLogin | null>
  saveRememberedLogin(server: string, login: RememberedLogin): Promise<void>
  clearRememberedLogin(): Promise<void>
  listPrinters(): Promise<SystemPrinter[]>
  readPrintConfig(scope: PrintScope): Promise<PrintConfig>
  savePrintConfig(scope: PrintScope, config: PrintConfig): Promise<PrintConfig>
  testPrinter(scope: PrintScope, role: PrinterRole): Promise<PrintResult>
  executePrint(scope: PrintScope, job: PrintJob): Promise<PrintResult>
  getUpdateContext(): Promise<UpdateContext>
  downloadUpdate(release: UpdateRelease): Promise<UpdateDownloadResult>
  installDownloadedUpdate(): Promise<void>
  /** Returns the function that ends this subscription. */
  onUpdateProgress(listener: (progress: UpdateProgress) => void): () => void
  getCameraCacheInfo(): Promise<CameraCacheInfo>
  openCameraCache(): Promise<void>
  saveCameraPhoto(request: CameraPhotoSaveRequest, content: ArrayBuffer | Uint8Array): Promise<CameraPhotoTask>
  readCameraPhoto(scope: CameraPhotoScope, photoId: string): Promise<Uint8Array>
  listCameraPhotoTasks(scope: CameraPhotoScope): Promise<CameraPhotoTask[]>
  transitionCameraPhotoTask(
    scope: CameraPhotoScope,
    photoId: string,
    transition: CameraPhotoTaskTransition,
  ): Promise<CameraPhotoTask>
  cleanupCameraPhoto(scope: CameraPhotoScope, photoId: string): Promise<CameraPhotoTask>
}

const desktopChannels = {
  runtimeInfo: 'desktop:runtime-info',
  windowMinimize: 'desktop:window-minimize',
  windowToggleMaximize: 'desktop:window-toggle-maximize',
  windowClose: 'desktop:window-close',
  openExternal: 'desktop:open-external',
  writeClipboardText: 'desktop:write-clipboard-text',
  knowledgeSaveAttachment: 'desktop:knowledge-save-attachment',
  readRememberedLogin: 'desktop:remembered-login-read',
  saveRememberedLogin: 'desktop:remembered-login-save',
  clearRememberedLogin: 'desktop:remembered-login-clear',
  printerList: 'desktop:printer-list',
  printConfigRead: 'desktop:print-config-read',
  printConfigSave: 'desktop:print-config-save',
  printerTest: 'desktop:printer-test',
  printExecute: 'desktop:print-execute',
  updateContext: 'desktop:update-context',
  updateDownload: 'desktop:update-download',
  updateInstall: 'desktop:update-install',
  updateProgress: 'desktop:update-progress',
  cameraCacheInfo: 'desktop:camera-cache-info',
  cameraCacheOpen: 'desktop:camera-cache-open',
  cameraPhotoSave: 'desktop:camera-photo-save',
  cameraPhotoRead: 'desktop:camera-photo-read',
  cameraPhotoTaskList: 'desktop:camera-photo-task-list',
  cameraPhotoTaskTransition: 'desktop:camera-photo-task-transition',
  cameraPhotoCleanup: 'desktop:camera-photo-cleanup',
} as const

/** The message channel of each operation. */
export const operationChannels = {
  getRuntimeInfo: desktopChannels.runtimeInfo,
  minimizeWindow: desktopChannels.windowMinimize,
  toggleMaximizeWindow: desktopChannels.windowToggleMaximize,
  closeWindow: desktopChannels.windowClose,
  openExternal: desktopChannels.openExternal,
  writeClipboardText: desktopChannels.writeClipboardText,
  saveKnowledgeAttachment: desktopChannels.knowledgeSaveAttachment,
  readRememberedLogin: desktopChannels.readRememberedLogin,
  saveRememberedLogin: desktopChannels.saveRememberedLogin,
  clearRememberedLogin: desktopChannels.clearRememberedLogin,
  listPrinters: desktopChannels.printerList,
  readPrintConfig: desktopChannels.printConfigRead,
  savePrintConfig: desktopChannels.printConfigSave,
  testPrinter: desktopChannels.printerTest,
  executePrint: desktopChannels.printExecute,
  getUpdateContext: desktopChannels.updateContext,
  downloadUpdate: desktopChannels.updateDownload,
  installDownloadedUpdate: desktopChannels.updateInstall,
  onUpdateProgress: desktopChannels.updateProgress,
  getCameraCacheInfo: desktopChannels.cameraCacheInfo,
  openCameraCache: desktopChannels.cameraCacheOpen,
  saveCameraPhoto: desktopChannels.cameraPhotoSave,
  readCameraPhoto: desktopChannels.cameraPhotoRead,
  listCameraPhotoTasks: desktopChannels.cameraPhotoTaskList,
  transitionCameraPhotoTask: desktopChannels.cameraPhotoTaskTransition,
  cleanupCameraPhoto: desktopChannels.cameraPhotoCleanup,
} as const satisfies Record<keyof DesktopApi, string>

/**
 * The host's answer to the page. A failure travels as plain text: Electron would put English words before an
 * exception's own message.
 */
export type BridgeReply = { result: unknown } | { failure: string }
