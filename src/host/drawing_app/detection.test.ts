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
  ['finds nothing on a computer without the application', {}, { kind: 'none' }, NONE],
  [
    'finds the registered program',
    { reg: key(exe(OWN), exe(OTHER), api('0x1')), files: [OWN, OTHER] },
    { kind: 'exe', exePath: OWN, via: 'registry' },
    'Pixora 澜图工坊检测：按程序路径启动（注册表）；注册表程序在',
  ],
  [
    'ignores a registered program whose launch interface has version 0',
    { reg: key(exe(OWN), api('0x0')), files: [OWN] },
    { kind: 'none' },
  ],
  [
    'ignores a registered program whose launch interface has a malformed version',
    { reg: key(exe(OWN), api('1')), files: [OWN] },
    { kind: 'none' },
  ],
  [
    'finds the program that opens the launch URL',
    { handler: OTHER, files: [OTHER] },
    { kind: 'exe', exePath: OTHER, via: 'protocol' },
  ],
  [
    "reads the command of the launch URL in the system's code page",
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
    'reports a missing program if neither the registered program nor that of the launch URL exists',
    { reg: key(exe(OWN), api('0x1')), command: command(`"${OTHER}" "%1"`) },
    { kind: 'missing' },
    'Pixora 澜图工坊检测：登记还在但程序已不在；注册表程序不在，协议程序不在',
  ],
  [
    'reports a missing program if the registered program is deleted and no launch URL is registered',
    { reg: key(exe(OWN), api('0x1')) },
    { kind: 'missing' },
  ],
  [
    'uses the launch URL if no program is registered',
    { reg: key(api('0x1')) },
    { kind: 'protocol' },
  ],
  [
    "uses the launch URL if its command can't be parsed",
    { reg: key(api('0x1')), command: command('C:\\My Apps\\Pixora.exe %1') },
    { kind: 'protocol' },
  ],
  [
    'ignores programs on a network share, with forward slashes in the path, or without .exe',
    {
      reg: key(exe('\\\\server\\Pixora.exe'), api('0x1')),
      handler: 'C:/Pixora.exe',
      command: command('C:\\Pixora.cmd'),
      files: ['\\\\server\\Pixora.exe', 'C:/Pixora.exe', 'C:\\Pixora.cmd'],
    },
    { kind: 'protocol' },
  ],
  [
    'finds an old version through its shortcut',
    { shortcut: OTHER, files: [OTHER] },
    { kind: 'old', target: OTHER },
  ],
  ['ignores an old shortcut whose program is missing', { shortcut: OTHER }, { kind: 'none' }],
])('detecting the application %s', async (_, { files = [], ...given }, found, line) => {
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
