import { execFile } from 'node:child_process'
import { win32 } from 'node:path'
import { promisify } from 'node:util'
import { failureText } from '../failure-text'

export interface SignatureDetails {
  status: string
  subject: string
}

const timeLimit = 30_000

/** Asks Windows who signed a program file, and whether the signature holds. */
export async function signatureDetails(filePath: string): Promise<SignatureDetails> {
  if (process.platform !== 'win32') throw new Error('当前系统不支持 Windows 安装包签名校验')
  const { program, args, env } = signatureQuery(filePath, process.env)
  const query = promisify(execFile)(program, args, { env, timeout: timeLimit, windowsHide: true })
  // PowerShell may wait for the end of its input.
  query.child.stdin?.end()
  const { stdout } = await query.catch(error => {
    throw new Error(queryFailure(error))
  })
  return parseSignature(stdout)
}

/**
 * The path is passed in the environment. Within the script a quote in a file name, also a typographic one, would end
 * the text and run what follows it.
 */
export function signatureQuery(filePath: string, environment: NodeJS.ProcessEnv) {
  const script = [
    // Only UTF-8 keeps the Chinese name of a publisher whole.
    '[Console]::OutputEncoding = [Text.Encoding]::UTF8',
    'Import-Module Microsoft.PowerShell.Security -ErrorAction Stop',
    '$signature = Get-AuthenticodeSignature -LiteralPath $env:POS_INSTALLER_PATH',
    '@{ Status = [string]$signature.Status; Subject = [string]$signature.SignerCertificate.Subject } | ConvertTo-Json -Compress',
  ].join('; ')
  // Always Windows' own PowerShell with its own modules, whatever shell has started the program.
  const home = win32.join(environment.SystemRoot || 'C:\\Windows', 'System32', 'WindowsPowerShell', 'v1.0')
  return {
    program: win32.join(home, 'powershell.exe'),
    args: [
      ...['-NoLogo', '-NoProfile', '-NonInteractive'],
      // Without this option errors come as XML.
      ...['-OutputFormat', 'Text'],
      ...['-EncodedCommand', Buffer.from(script, 'utf16le').toString('base64')],
    ],
    env: { ...environment, PSModulePath: win32.join(home, 'Modules'), POS_INSTALLER_PATH: filePath },
  }
}

function queryFailure(error: unknown): string {
  const { killed, code, stderr } = error as { killed?: boolean; code?: unknown; stderr?: string }
  if (killed) return 'Windows 安装包签名校验超时'
  if (typeof code !== 'number') return `无法执行 Windows 签名校验：${failureText(error)}`
  const reason = stderr?.trim().slice(0, 4096)
  return reason ? `Windows 安装包签名校验失败：${reason}` : 'Windows 安装包签名校验失败'
}

export function parseSignature(output: string): SignatureDetails {
  try {
    const { Status, Subject } = JSON.parse(output.trim())
    return { status: String(Status ?? ''), subject: String(Subject ?? '') }
  } catch {
    throw new Error('Windows 安装包签名校验结果无效')
  }
}
