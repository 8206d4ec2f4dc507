import { expect, test } from 'vitest'
import { detectPixora } from './detection'
import type { PixoraDetection } from './detection'

const OWN = 'D:\\Apps\\Pixora.exe'
const OTHER = 'C:\\Other\\Pixora.exe'

const key = (...values: string[]) =>
  ['', 'HKEY_CURRENT_USER\\Software\\Pixora\\Tuvela', ...values, ''].join('\r\n')
const exe = (path: string) => `    ExePath    REG_SZ    ${path}`
const api = (data: string, type = 'REG_DWORD') => `    LaunchApi    ${type}    ${data}`
const command = (data: string) => key(`    (Default)    REG_EXPAND_SZ    ${data}`)

interface Case {
  readonly reg?: string | Uint8Array
  readonly handler?: string
  readonly command?: string | Uint8Array
  readonly shortcut?: string
  readonly files?: readonly string[]
}

const bytesOf = (printed?: string | Uint8Array) =>
  Promise.resolve(typeof printed === 'string' ? Buffer.from(printed) : (printed ?? null))

const NONE = 'Pixora 澜图工坊检测：未安装；注册表程序未登记或认不出'
const GBK_DEFAULT = Buffer.from([0xc4, 0xac, 0xc8, 0xcf])

test.each<[string, Case, PixoraDetection, string?]>([
  ['nothing', {}, { kind: 'none' }, NONE],
  [
    'a registered program',
    { reg: key(exe(OWN), exe(OTHER), api('0x1')), files: [OWN, OTHER] },
    { kind: 'exe', exePath: OWN, via: 'registry' },
    'Pixora 澜图工坊检测：按程序路径启动（注册表）；注册表程序在',
  ],
  ['a key of an older version', { reg: key(exe(OWN), api('0x0')), files: [OWN] }, { kind: 'none' }],
  [
    'an interface in another form',
    { reg: key(exe(OWN), api('1')), files: [OWN] },
    { kind: 'none' },
  ],
  [
    'an address that a program opens',
    { handler: OTHER, files: [OTHER] },
    { kind: 'exe', exePath: OTHER, via: 'protocol' },
  ],
  [
    "a command in the system's own code page",
    {
      reg: key(api('0x2')),
      command: Buffer.concat([
        Buffer.from('    ('),
        GBK_DEFAULT,
        Buffer.from(`)    REG_SZ    "${OTHER}" "%1"\r\n`),
      ]),
      files: [OTHER],
    },
    { kind: 'exe', exePath: OTHER, via: 'protocol' },
  ],
  [
    'programs that are all gone',
    { reg: key(exe(OWN), api('0x1')), command: command(`"${OTHER}" "%1"`) },
    { kind: 'missing' },
    'Pixora 澜图工坊检测：登记还在但程序已不在；注册表程序不在，协议程序不在',
  ],
  ['a registered program that is gone', { reg: key(exe(OWN), api('0x1')) }, { kind: 'missing' }],
  ['an interface alone', { reg: key(api('0x1')) }, { kind: 'protocol' }],
  [
    'a command that can not be read',
    { reg: key(api('0x1')), command: command('C:\\My Apps\\Pixora.exe %1') },
    { kind: 'protocol' },
  ],
  [
    'a program on a share, a path with a slash, no program',
    {
      reg: key(exe('\\\\server\\Pixora.exe'), api('0x1')),
      handler: 'C:/Pixora.exe',
      command: command('C:\\Pixora.cmd'),
      files: ['\\\\server\\Pixora.exe', 'C:/Pixora.exe', 'C:\\Pixora.cmd'],
    },
    { kind: 'protocol' },
  ],
  ['an old shortcut', { shortcut: OTHER, files: [OTHER] }, { kind: 'old', target: OTHER }],
  ['an old shortcut to nowhere', { shortcut: OTHER }, { kind: 'none' }],
])('%s is told for what it is', async (_, { files = [], ...given }, found, line) => {
  const logged: string[] = []
  const detected = await detectPixora({
    regQuery: () => bytesOf(given.reg),
    protocolPath: () => Promise.resolve(given.handler ?? null),
    protocolCommand: () => bytesOf(given.command),
    shortcutTarget: () => given.shortcut ?? null,
    isFile: (path) => files.includes(path),
    log: (text) => logged.push(text),
  })
  expect(detected).toEqual(found)
  expect(logged).toEqual([line ?? expect.any(String)])
})
