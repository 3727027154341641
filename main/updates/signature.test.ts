import { expect, test } from 'vitest'
import { parseSignature, signatureQuery } from './signature'

test.each(["a'; calc; '.exe", 'a’; calc; ‘.exe', 'a$(calc)`n.exe'])(
  'the file name %s never becomes part of the script',
  name => {
    const path = `C:\\updates\\102-${name}`
    const { program, args, env } = signatureQuery(path, { SystemRoot: 'D:\\Windows', PSModulePath: 'elsewhere' })
    const script = Buffer.from(args.at(-1)!, 'base64').toString('utf16le')
    expect(script).toContain('Get-AuthenticodeSignature -LiteralPath $env:POS_INSTALLER_PATH;')
    expect(script).not.toContain('calc')
    expect(args.slice(0, -1).join()).not.toContain('calc')
    expect(env.POS_INSTALLER_PATH).toBe(path)
    expect(env.PSModulePath).toBe('D:\\Windows\\System32\\WindowsPowerShell\\v1.0\\Modules')
    expect(program).toBe('D:\\Windows\\System32\\WindowsPowerShell\\v1.0\\powershell.exe')
  },
)

test('an answer about a signature that can’t be read is a failure', () => {
  expect(parseSignature('\ufeff{"Status":"Valid","Subject":"CN=澄岚"}\r\n')).toEqual({
    status: 'Valid',
    subject: 'CN=澄岚',
  })
  expect(parseSignature('{"Subject":null}')).toEqual({ status: '', subject: '' })
  expect(() => parseSignature('')).toThrow('Windows 安装包签名校验结果无效')
})
