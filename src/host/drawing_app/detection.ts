/** Finds the installed drawing application by its registry key, launch URL or shortcut. */

export type PixoraDetection =
  | { readonly kind: 'exe'; readonly exePath: string; readonly via: 'registry' | 'protocol' }
  /** The application supports the launch URL, but the path of its program is unknown. */
  | { readonly kind: 'protocol' }
  /** An old version, which doesn't support automatic login. */
  | { readonly kind: 'old'; readonly target: string }
  /** Registered, but its program file is missing. */
  | { readonly kind: 'missing' }
  | { readonly kind: 'none' }

/** Each source returns null if it has no information. */
export interface DetectDeps {
  /** The output of `reg query` for the application's key. */
  readonly regQuery: () => Promise<Uint8Array | null>
  /** The program with which the system opens the launch URL. */
  readonly protocolPath: () => Promise<string | null>
  /** The output of `reg query` for the command that opens the launch URL. */
  readonly protocolCommand: () => Promise<Uint8Array | null>
  /** The target of the shortcut that old versions created. */
  readonly shortcutTarget: () => string | null
  readonly isFile: (path: string) => boolean
  readonly log: (text: string) => void
}

const LINE = /^ {4}(ExePath|LaunchApi) {4}(?:REG_SZ|REG_DWORD) {4}(.*)$/
const COMMAND_LINE = /^ {4}\S.*? {4}(?:REG_SZ|REG_EXPAND_SZ) {4}(.*)$/
const HEX = /^0x[0-9a-f]{1,8}$/i
const DRIVE_PATH = /^[a-z]:\\/i
const QUOTED = /^"([^"]+)"/
const UNQUOTED = /^[^\s"]\S*?\.exe(?=\s|$)/i

/** reg.exe writes in the system's code page, which is rarely UTF-8. */
function decodeRegOutput(bytes: Uint8Array | null): string | null {
  if (bytes === null) return null
  for (const encoding of ['utf-8', 'gbk']) {
    try {
      return new TextDecoder(encoding, { fatal: true }).decode(bytes)
    } catch {
      // Try the next encoding.
    }
  }
  return null
}

const linesOf = (text: string) => text.split(/\r?\n/)

export interface Registered {
  readonly exePath: string | null
  /** The version of the application's launch interface. Automatic login needs 1 or higher. */
  readonly launchApi: number | null
}

function parseRegQuery(text: string): Registered {
  const values = new Map<string, string>()
  for (const line of linesOf(text)) {
    const [, name, data] = LINE.exec(line) ?? []
    if (name && data !== undefined && !values.has(name)) values.set(name, data.trim())
  }
  const api = values.get('LaunchApi') ?? ''
  return {
    exePath: values.get('ExePath') || null,
    launchApi: HEX.test(api) ? Number(api) : null,
  }
}

function parseProtocolCommand(text: string): string | null {
  const line = linesOf(text).find((each) => COMMAND_LINE.test(each))
  const command = COMMAND_LINE.exec(line ?? '')?.[1]?.trim() ?? ''
  return QUOTED.exec(command)?.[1] ?? UNQUOTED.exec(command)?.[0] ?? null
}

/** Whether a path may be started: only .exe files with a drive letter, no network paths. */
const isLocalExe = (path: string | null): path is string =>
  path !== null && DRIVE_PATH.test(path) && !path.includes('\0') && /\.exe$/i.test(path)

const PATH_STATE_TEXT = { unknown: '未登记或认不出', present: '在', gone: '不在' } as const

type Decided = Pick<DetectDeps, 'protocolPath' | 'protocolCommand' | 'shortcutTarget' | 'isFile'>

/** Checks one source after another until the result is clear. */
async function decide(
  { isFile, ...sources }: Decided,
  reg: Registered | null,
  notes: string[],
): Promise<PixoraDetection> {
  const stateOf = (path: string | null) =>
    isLocalExe(path) ? (isFile(path) ? 'present' : 'gone') : 'unknown'
  const isPresent = (path: string | null): path is string => stateOf(path) === 'present'
  const supportsLogin = (reg?.launchApi ?? 0) >= 1
  const regExe = reg?.exePath ?? null

  notes.push(`注册表程序${PATH_STATE_TEXT[stateOf(regExe)]}`)
  if (supportsLogin && isPresent(regExe)) return { kind: 'exe', exePath: regExe, via: 'registry' }

  const handler = await sources.protocolPath()
  if (isPresent(handler)) return { kind: 'exe', exePath: handler, via: 'protocol' }

  if (supportsLogin) {
    const command = decodeRegOutput(await sources.protocolCommand())
    const exePath = command === null ? null : parseProtocolCommand(command)
    notes.push(`协议程序${PATH_STATE_TEXT[stateOf(exePath)]}`)
    if (isPresent(exePath)) return { kind: 'exe', exePath, via: 'protocol' }
    return { kind: stateOf(exePath ?? regExe) === 'gone' ? 'missing' : 'protocol' }
  }

  const target = sources.shortcutTarget()
  return isPresent(target) ? { kind: 'old', target } : { kind: 'none' }
}

const KIND_TEXT = {
  exe: '按程序路径启动',
  protocol: '走协议地址',
  old: '老版本快捷方式',
  missing: '登记还在但程序已不在',
  none: '未安装',
} as const
const VIA_TEXT = { registry: '注册表', protocol: '协议关联' } as const

export async function detectPixora(deps: DetectDeps): Promise<PixoraDetection> {
  const printed = decodeRegOutput(await deps.regQuery())
  const notes: string[] = []
  const found = await decide(deps, printed === null ? null : parseRegQuery(printed), notes)
  const via = found.kind === 'exe' ? `（${VIA_TEXT[found.via]}）` : ''
  deps.log(`Pixora 澜图工坊检测：${KIND_TEXT[found.kind]}${via}；${notes.join('，')}`)
  return found
}
