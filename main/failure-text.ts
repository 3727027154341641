const held = '文件正被其他程序占用，或没有权限，请稍后重试'
const gone = '找不到文件或文件夹，请检查磁盘或网络位置是否可用'

/** The system's own texts are in English, and don't say what a clerk can do. */
const fileFailures = new Map([
  ['ENOSPC', '磁盘空间不足，请清理后重试'],
  ['EBUSY', held],
  ['EPERM', held],
  ['EACCES', held],
  ['ENOENT', gone],
])

/** A file's failure begins with its code, as in "ENOSPC: no space left on device, write". */
export function failureText(error: unknown): string {
  if (!(error instanceof Error)) return String(error)
  const { message, code } = error as NodeJS.ErrnoException
  if (!code || !message.startsWith(`${code}:`)) return message
  return fileFailures.get(code) ?? `文件读写失败（${code}），请检查磁盘或网络位置是否可用`
}
