import { validEntries, str } from '../../core/tools/readers'
import { shape, text } from '../../core/tools/shapes'
import type { Installer, UpdatePayload } from './payload'

/** One file of a release, as described in the feed. */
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
 * Downloads one release and runs its installer. The feed is trusted here, so `updater.ts` verifies
 * the downloaded files.
 */
export interface UpdateInstaller {
  /** Reads the feed below this URL. Null if it describes no release. */
  readonly readFeed: (folder: string) => Promise<ReleaseInfo | null>
  /** Downloads the release from the last `readFeed` and returns the paths of its files. */
  readonly download: (stop: AbortSignal, onProgress: () => void) => Promise<readonly string[]>
  /** Quits the client, runs the installer visibly and starts the client again. */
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

/** Whether the feed offers exactly the signed version and installer. */
export const matchUpdaterInfo = (info: ReleaseInfo, { version, installer }: UpdatePayload) =>
  info.version === version && info.files.some((file) => describes(file, installer))
