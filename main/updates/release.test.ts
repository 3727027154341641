import { expect, test } from 'vitest'
import { deriveVersionCode, maximumInstallerSize, validRelease } from './release'

test.each([
  ['0.1.2', 102],
  ['1.0.0', 10000],
  [' 1.2.3-beta.1 ', 10203],
  ['1.100.0', '客户端次版本号和修订号不能超过 99'],
  ['0.0.0', '客户端内部构建号无效'],
  ['01.2.3', '客户端版本号不是有效的语义化版本'],
  ['1.2', '客户端版本号不是有效的语义化版本'],
])('version %s has the code %s', (version, expected) => {
  if (typeof expected === 'number') expect(deriveVersionCode(version)).toBe(expected)
  else expect(() => deriveVersionCode(version)).toThrow(expected)
})

const release = {
  version: '01.2.3',
  version_code: 10203,
  channel: 'STABLE',
  platform: 'WIN32',
  arch: 'X64',
  package_type: 'NSIS',
  release_level: 'NORMAL',
  file_name: 'a.exe',
  file_url: 'https://example.com/a.exe',
  sha512: Buffer.alloc(64).toString('base64'),
  file_size: maximumInstallerSize,
  publisher_name: 'Tavorin',
}

test('a complete release passes as it came', () => {
  expect(validRelease(release)).toBe(release)
  expect(() => validRelease(null)).toThrow('更新版本信息无效')
})

test.each([
  [{ version: '1.2' }, '当前客户端不支持此更新包'],
  [{ version_code: '10203' }, '当前客户端不支持此更新包'],
  [{ arch: 'ARM64' }, '当前客户端不支持此更新包'],
  [{ release_level: 'FORCED' }, '当前客户端不支持此更新包'],
  [{ file_name: 'setup.msi' }, '更新安装包文件名无效'],
  [{ file_name: '..\\setup.exe' }, '更新安装包文件名无效'],
  [{ file_name: '../setup.exe' }, '更新安装包文件名无效'],
  [{ file_url: 'http://example.com/a.exe' }, '更新安装包必须使用 HTTPS 地址'],
  [{ file_url: 'https://user:pass@example.com/a.exe' }, '更新安装包必须使用 HTTPS 地址'],
  [{ file_url: 'a.exe' }, 'Invalid URL'],
  [{ sha512: Buffer.alloc(63).toString('base64') }, '更新安装包 SHA512 摘要无效'],
  [{ file_size: maximumInstallerSize + 1 }, '更新安装包文件大小无效'],
  [{ publisher_name: ' ' }, '更新版本未配置 Windows 签名发布者'],
])('a release with %o is refused', (change, failure) => {
  expect(() => validRelease({ ...release, ...change })).toThrow(failure)
})
