import { rm } from 'node:fs/promises'
import { basename } from 'node:path'
import { UPDATE_CHECK_RUNS } from '../../shared/records'
import type { UpdateReply } from '../../shared/records'
import { nullOnTimeout } from '../base/timeouts'
import type { AppConfig } from '../config/config'
import { isGoodStatus, sendRequest } from '../service/send_request'
import type { Fetch } from '../service/send_request'
import { decideUpdate } from './decision'
import { installerBytesMatch } from './installer_file'
import { verifyManifest } from './manifest'
import type { UpdatePayload } from './payload'
import { matchUpdaterInfo } from './update_installer'
import type { UpdateInstaller } from './update_installer'

const reply = (status: UpdateReply['status'], message: string): UpdateReply =>
  Object.freeze({ status, message })

const MINUTE = 60_000
const DOWNLOAD_TIMEOUTS = { totalMs: 60 * MINUTE, idleMs: 2 * MINUTE }

const WRONG_FILE = reply('rejected', '下载的安装包与签名清单不一致，已拒绝安装')
const CHECK_RUNS = reply('none', UPDATE_CHECK_RUNS)

export interface UpdaterDeps {
  readonly fetch: Fetch
  readonly version: string
  /** Creates a new installer for each download. */
  readonly openInstaller: () => Promise<UpdateInstaller>
  /** Warns that the client must be updated. Resolves once the user has confirmed. */
  readonly warnForced: (text: string) => Promise<unknown>
}

type UpdateConfig = Pick<
  AppConfig,
  'update_manifest_url' | 'update_public_key' | 'http_timeout_seconds' | 'api_version'
>

interface Downloaded {
  readonly payload: UpdatePayload
  readonly path: string
  readonly updateInstaller: UpdateInstaller
  /** Whether the user decides when to install the update. */
  readonly optional: boolean
}

/** Checks for updates. Only an installer that matches the signed manifest is ever run. */
export function createUpdater(
  config: UpdateConfig,
  personNo: () => string | null,
  { fetch, version, openInstaller, warnForced }: UpdaterDeps,
) {
  let busy = false
  let ready: Downloaded | null = null

  const httpTimeoutMs = config.http_timeout_seconds * 1000

  const pending = () => (ready?.optional ? ready.payload.version : null)

  async function fetchManifest(url: string): Promise<string | null> {
    const outcome = await sendRequest(
      fetch,
      {
        url,
        method: 'GET',
        headers: { 'cache-control': 'no-cache' },
        timeoutMs: httpTimeoutMs,
      },
      (response) => response.text(),
    )
    const good = outcome.kind === 'answered' && isGoodStatus(outcome.status)
    return good ? outcome.body : null
  }

  /** Deletes downloaded files that don't match the manifest. */
  async function refuse(...paths: readonly string[]): Promise<UpdateReply> {
    ready = null
    for (const path of paths) await rm(path, { force: true }).catch(() => undefined)
    return WRONG_FILE
  }

  /** Downloads and verifies the installer. Returns null on success, else the error. */
  async function download(
    folder: string,
    payload: UpdatePayload,
    optional: boolean,
  ): Promise<UpdateReply | null> {
    const updateInstaller = await openInstaller().catch(() => null)
    const info =
      updateInstaller &&
      (await nullOnTimeout({ totalMs: httpTimeoutMs }, () =>
        updateInstaller.readFeed(folder),
      ).catch(() => null))
    if (!updateInstaller || !info) return reply('error', '更新源暂时连不上')
    if (!matchUpdaterInfo(info, payload))
      return reply('rejected', '更新源里的安装包与签名清单不一致，已拒绝')
    // All downloads share one folder, so this one may replace the previous file.
    ready = null
    const paths = await nullOnTimeout(DOWNLOAD_TIMEOUTS, updateInstaller.download).catch(() => null)
    if (paths === null) return reply('error', '新版本下载失败，稍后会再试')
    const path = paths.find((each) => basename(each) === payload.installer.file)
    if (path === undefined || !(await installerBytesMatch(path, payload.installer)))
      return refuse(...paths)
    ready = { payload, path, updateInstaller, optional }
    return null
  }

  /**
   * Runs the installer, which may have been downloaded days ago and is therefore verified again.
   */
  async function run(starting: UpdateReply): Promise<UpdateReply> {
    const file = ready
    const matches = file !== null && (await installerBytesMatch(file.path, file.payload.installer))
    // A check that downloads the installer again may have replaced the file during verification.
    if (file === null || file !== ready) return CHECK_RUNS
    if (!matches) return refuse(file.path)
    file.updateInstaller.quitAndInstall()
    return starting
  }

  async function checkManifest(url: string, key: string, periodic: boolean): Promise<UpdateReply> {
    const text = await fetchManifest(url)
    if (text === null) return reply('error', '更新清单取不到')
    const verified = verifyManifest(text, key)
    if (!verified.ok) return reply('rejected', `更新清单校验失败：${verified.reason}`)
    const { payload } = verified
    const { action, reason } = decideUpdate(version, config.api_version, personNo(), payload)
    if (action === 'none' || action === 'blocked') return reply(action, reason)
    const { version: next } = payload
    const optional = action === 'optional'
    if (periodic && optional && pending() === next) return reply('none', '这个可选更新已提示过')

    const failure = await download(url.slice(0, url.lastIndexOf('/') + 1), payload, optional)
    if (failure !== null) return failure
    if (optional) {
      return reply('optional', `新版本 ${next} 已下载，点窗口左下角的「立即更新」安装`)
    }
    await warnForced(`OA 新版本 ${next} 已下载，当前版本已不能继续使用，点确定马上安装。`)
    return run(reply('forced', '正在安装新版本'))
  }

  return Object.freeze({
    /** A periodic check doesn't offer the same optional version twice. */
    async check(periodic = false): Promise<UpdateReply> {
      const { update_manifest_url: url, update_public_key: key } = config
      if (url === null || key === null) return reply('disabled', '本版本未启用在线更新')
      if (busy) return CHECK_RUNS
      busy = true
      try {
        return await checkManifest(url, key, periodic)
      } finally {
        busy = false
      }
    },

    /** The optional version that is ready to be installed, or null. */
    pending,

    async install(): Promise<UpdateReply> {
      if (pending() !== null) return run(reply('optional', '正在重启安装新版本'))
      // The running check may be downloading the same version again.
      return busy
        ? CHECK_RUNS
        : reply('none', '没有等安装的新版本，可在「偏好设置 → 版本」里点「检查更新」')
    },
  })
}

export type Updater = ReturnType<typeof createUpdater>
