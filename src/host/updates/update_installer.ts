import { validEntries, str } from '../../core/tools/readers'
import { shape, text } from '../../core/tools/shapes'
import type { Installer, UpdatePayload } from './payload'

/** What the feed says of one file of a release. */
export interface ReleaseFile {
  readonly url: string
  readonly sha512: string
  readonly size?: unknown
}

export interface ReleaseInfo {
  readonly version: string
  readonly files: readonly ReleaseFile[]
}

const readFile = shape({ url: str, sha512: str }, { size: (value) => value })

/** Reads the feed's description of a release. The feed isn't signed, so it can contain anything. */
export const readRelease: (raw: unknown) => ReleaseInfo | null = shape(
  {},
  { version: text, files: (value) => validEntries(value, readFile) },
)

/**
 * Downloads one release and runs its installer. It believes its feed, so the updater tests what
 * it brings.
 */
export interface UpdateInstaller {
  /** Reads the feed in this folder; null when it describes no release. */
  readonly readFeed: (folder: string) => Promise<ReleaseInfo | null>
  /** Downloads the release just read, until `stop`; answers the paths of its files. */
  readonly download: (stop: AbortSignal, onProgress: () => void) => Promise<readonly string[]>
  /** Ends the client, runs the installer in its own window and starts the client again. */
  readonly quitAndInstall: () => void
}

function fileNameOf(url: string): string | null {
  try {
    const { pathname } = new URL(url, 'https://feed.invalid/')
    return decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1))
  } catch {
    return null
  }
}

const describes = (file: ReleaseFile, { file: name, sha512, size }: Installer) =>
  file.sha512 === sha512 &&
  fileNameOf(file.url) === name &&
  (file.size === undefined || file.size === size)

/** Whether the feed offers exactly what was signed. */
export const matchUpdaterInfo = (info: ReleaseInfo, { version, installer }: UpdatePayload) =>
  info.version === version && info.files.some((file) => describes(file, installer))
