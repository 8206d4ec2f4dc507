import { createHash } from 'node:crypto'
import { mkdir, open, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { PixoraProgress } from '../../shared/drawing'
import { retryWhileLocked } from '../base/locked_file'
import { withTimeout } from '../base/timeouts'
import { DownloadError, fetchClientInfo, MSG_NETWORK, openDownload, piecesOf } from './package_site'
import type { PixoraClientInfo, Site, SiteResponse } from './package_site'

const DOWNLOAD_ATTEMPTS = 3
const RETRY_DELAY_MS = 2000
const IDLE_TIMEOUT_MS = 30_000

const MSG_TOO_LARGE = '安装包大小异常，已停止下载'
const MSG_MISMATCH = '安装包校验未通过，已删除，请重试或联系管理员'
const MSG_SAVE_FAILED = '保存安装包失败，请检查磁盘空间后重试'

export interface DownloadDeps {
  readonly site: Site
  /** Where the package is stored until it is installed. */
  readonly folder: string
  readonly onProgress: (progress: PixoraProgress) => void
  readonly sleep: (ms: number) => Promise<unknown>
  readonly log: (text: string) => void
}

/** A downloaded package whose size and checksum match the site's description. */
export interface Package {
  readonly path: string
  readonly info: PixoraClientInfo
}

/** Replaces the error of a file operation with a message for the user. */
const onDisk = <T>(step: Promise<T>): Promise<T> =>
  step.catch(() => {
    throw new DownloadError(MSG_SAVE_FAILED)
  })

function checkLength(response: SiteResponse, size: number) {
  const announced = response.header('content-length')
  if (announced === null || Number(announced) === size) return
  response.cancel()
  throw Number(announced) > size
    ? new DownloadError(MSG_TOO_LARGE)
    : new DownloadError(MSG_NETWORK, Number(announced) < size)
}

/** Downloads the package to `partFile`. Throws unless it has the described size and checksum. */
async function receive(
  { site, onProgress }: DownloadDeps,
  { size, sha256 }: PixoraClientInfo,
  partFile: string,
  stop: AbortSignal,
  alive: () => void,
) {
  const response = await openDownload(site, stop)
  checkLength(response, size)
  const file = await onDisk(open(partFile, 'w', 0o755)).catch((error: unknown) => {
    response.cancel()
    throw error
  })
  const hash = createHash('sha256')
  let received = 0
  try {
    for await (const piece of piecesOf(response, stop)) {
      alive()
      received += piece.length
      if (received > size) throw new DownloadError(MSG_TOO_LARGE)
      hash.update(piece)
      await onDisk(file.writeFile(piece))
      onProgress({ received, total: size })
    }
  } catch (error) {
    throw error instanceof DownloadError ? error : new DownloadError(MSG_NETWORK, true)
  } finally {
    await onDisk(file.close())
  }
  if (received < size) throw new DownloadError(MSG_NETWORK, true)
  if (hash.digest('hex') !== sha256) throw new DownloadError(MSG_MISMATCH)
}

async function downloadOnce(deps: DownloadDeps): Promise<Package> {
  const info = await withTimeout({ totalMs: IDLE_TIMEOUT_MS }, (stop) =>
    fetchClientInfo(deps.site, stop),
  )
  const path = join(deps.folder, info.fileName)
  const partFile = `${path}.part`
  const removePartFile = () => rm(partFile, { force: true }).catch(() => undefined)
  await onDisk(mkdir(deps.folder, { recursive: true }))
  await removePartFile()
  try {
    await withTimeout({ idleMs: IDLE_TIMEOUT_MS }, (stop, alive) =>
      receive(deps, info, partFile, stop, alive),
    )
    await onDisk(retryWhileLocked(() => rename(partFile, path)))
  } catch (error) {
    await removePartFile()
    throw error
  }
  return { path, info }
}

/** Downloads the current package, with retries. Returns a message for the user if it fails. */
export async function downloadInstaller(deps: DownloadDeps): Promise<Package | string> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      const found = await downloadOnce(deps)
      deps.log(`Pixora 澜图工坊安装包已下载并校验通过：版本 ${found.info.version}`)
      return found
    } catch (error) {
      const failure = error instanceof DownloadError ? error : new DownloadError(MSG_NETWORK)
      deps.log(`Pixora 澜图工坊安装包下载失败（第 ${attempt} 次）：${failure.message}`)
      if (!failure.retryable || attempt === DOWNLOAD_ATTEMPTS) return failure.message
      await deps.sleep(RETRY_DELAY_MS * attempt)
    }
  }
}
