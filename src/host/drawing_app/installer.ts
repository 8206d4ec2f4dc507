/*
 * Keeps at most one downloaded package and puts it into the user's program folder. `download`
 * stores the package in `ready`; `install` takes it from there, checks it, copies it to its place,
 * deletes the download and starts the program. The flag `downloading` makes both methods answer
 * 'busy' while a download runs. Expected failures are returned as messages for the user.
 */
import { copyFile, mkdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type {
  PixoraDownload,
  PixoraInstall,
  PixoraLaunch,
  PixoraProgress,
} from '../../shared/drawing'
import { digestOfFile } from '../base/file_digest'
import { retryWhileLocked } from '../base/locked_file'
import { downloadInstaller } from './download'
import type { DownloadDeps, Package } from './download'

const INSTALL_DIR = ['Programs', 'Pixora-Tuvela']
/** Report progress in steps of at least 2 %. */
const PROGRESS_STEP = 0.02

const MSG_NOT_READY = '请先下载安装包'
const MSG_CHANGED = '安装包在下载后被改动，已删除，请重新下载'
const MSG_PLACE_FAILED = '放置 Pixora 澜图工坊客户端失败：如果它正在运行，请先关闭再试'
const MSG_NO_LOCALAPPDATA = '找不到本机用户程序目录，无法放置 Pixora 澜图工坊客户端'
const MSG_LOGIN_FIRST = '请先登录'

export interface InstallerDeps extends DownloadDeps {
  /** The user's folder for programs and their data (%LOCALAPPDATA%); empty if unknown. */
  readonly localAppData: () => string
  readonly launchExe: (path: string) => Promise<PixoraLaunch>
}

const failed = (message: string) => ({ status: 'failed', message }) as const

/**
 * If no digest is returned, the comparison is with undefined and gives false, so such a file
 * counts as not matching.
 */
const hasChecksum = async (path: string, { info }: Package) =>
  (await digestOfFile(path, 'sha256', 'hex'))?.digest === info.sha256

/**
 * Only a failed start keeps its reason. The status left for the default case is a missing login,
 * which becomes a plain message.
 */
function installOf(launch: PixoraLaunch): PixoraInstall {
  switch (launch.status) {
    case 'started':
    case 'no_sso':
    case 'busy':
      return { status: launch.status }
    case 'failed':
      return { status: 'launch_failed', reason: launch.reason }
    default:
      return failed(MSG_LOGIN_FIRST)
  }
}

/** Reports progress in steps. A retry reports nothing below the share already reported. */
function inSteps(report: (progress: PixoraProgress) => void) {
  // Starts below zero so that the first report passes. After 0.30 has been reported, a retry at
  // 0.10 gives a difference of -0.20 and stays silent until it reaches 0.32.
  let reportedShare = -1
  return (progress: PixoraProgress) => {
    const share = progress.received / progress.total
    // The full share is exempt from the step, so that the display reaches 100 % even after a
    // report at 99 %.
    if (share < 1 && share - reportedShare < PROGRESS_STEP) return
    reportedShare = share
    report(progress)
  }
}

/**
 * Downloads the drawing application and installs it. A package is installed only if its checksum
 * still matches, and each download can be installed once.
 */
export function createPixoraInstaller(deps: InstallerDeps) {
  const { log } = deps
  let downloading = false
  let ready: Package | null = null

  const remove = (path: string) =>
    rm(path, { force: true }).catch(() => log('Pixora 澜图工坊安装包没有删掉'))

  /**
   * Copies the package to `target` unless it is there already. Returns null, or a message for the
   * user if the copy has a wrong checksum.
   */
  async function copyPackage(
    found: Package,
    folder: string,
    target: string,
  ): Promise<string | null> {
    // A matching program that is already in place is not written again, so it may even be running.
    if (await hasChecksum(target, found)) return null
    // The copy gets its final name only once it is complete and checked, so a copy that breaks off
    // never replaces the installed program.
    const partFile = `${target}.part`
    await mkdir(folder, { recursive: true })
    await retryWhileLocked(() => copyFile(found.path, partFile))
    // Checks the copy, as the source could have changed since `install` checked it.
    if (!(await hasChecksum(partFile, found))) {
      await remove(partFile)
      log('Pixora 澜图工坊安装包放置失败：校验未通过或未知原因')
      return MSG_CHANGED
    }
    await retryWhileLocked(() => rename(partFile, target))
    return null
  }

  function onCopyFailed(error: unknown) {
    const code = error instanceof Error && 'code' in error ? String(error.code) : null
    log(`Pixora 澜图工坊安装包放置失败：${code ?? '校验未通过或未知原因'}`)
    return MSG_PLACE_FAILED
  }

  return Object.freeze({
    async download(): Promise<PixoraDownload> {
      if (downloading) return { status: 'busy' }
      downloading = true
      // Forgets the earlier package, even if this download fails.
      ready = null
      try {
        const found = await downloadInstaller({ ...deps, onProgress: inSteps(deps.onProgress) })
        if (typeof found === 'string') return failed(found)
        ready = found
        return { status: 'ready', version: found.info.version }
      } finally {
        downloading = false
      }
    },

    async install(): Promise<PixoraInstall> {
      if (downloading) return { status: 'busy' }
      const found = ready
      // Must happen before the first `await`; otherwise a second call could take the same package.
      ready = null
      if (found === null) return failed(MSG_NOT_READY)
      if (!(await hasChecksum(found.path, found))) {
        await remove(found.path)
        return failed(MSG_CHANGED)
      }
      const programs = deps.localAppData()
      if (!programs) return failed(MSG_NO_LOCALAPPDATA)
      const folder = join(programs, ...INSTALL_DIR)
      const target = join(folder, found.info.fileName)
      const problem = await copyPackage(found, folder, target).catch(onCopyFailed)
      if (problem !== null) return failed(problem)
      await remove(found.path)
      return installOf(await deps.launchExe(target))
    },
  })
}
