import { app } from 'electron'
import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { readWhenFree, writeFileAtomically } from '../atomic-file'
import { unlessMissing } from '../unless-missing'

const installationIdPattern = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i

let installationIdPromise: Promise<string> | undefined

/** The id under which the back-end knows this installation. It is read once, and made if there is none. */
export function getInstallationId(): Promise<string> {
  installationIdPromise ??= readInstallationId().catch(() => {
    installationIdPromise = undefined
    throw new Error('无法读取客户端安装实例标识')
  })
  return installationIdPromise
}

async function readInstallationId(): Promise<string> {
  const path = join(app.getPath('userData'), 'pos-installation-id')
  const saved = (await readWhenFree(path).catch(unlessMissing))?.toString().trim()
  return saved && installationIdPattern.test(saved) ? saved : createInstallationId(path)
}

async function createInstallationId(path: string): Promise<string> {
  const id = randomUUID()
  await writeFileAtomically(path, id)
  return id
}
