/*
 * Tests the client's updater against a real local HTTP service, with the update library's own
 * download code in between. open() starts the service, publishes 2.0.0 and creates an updater for
 * an installed 1.0.0. A check then fetches the manifest and downloads the installer, and a
 * separate call installs it. The last step is a mock, so the tests see whether an installation
 * would have started. Release and fault requests change what the next check meets.
 */
import { CancellationToken, configureRequestUrl, HttpExecutor } from 'builder-util-runtime'
import type { DownloadOptions } from 'builder-util-runtime'
import { NsisUpdater } from 'electron-updater'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import type { RequestOptions } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { createUpdateInstaller } from '../../../../src/host/updates/packaged_installer'
import { createUpdater } from '../../../../src/host/updates/updater'
import { serve } from '../../server'
import { createService } from '../../service'

const undo: (() => void)[] = []
afterEach(() => {
  // Taking the entries out with splice leaves the list empty, so a cleanup doesn't run again after
  // the next test.
  for (const each of undo.splice(0)) each()
})

/** Lets the update library send its requests through Node, in place of Electron. */
class PlainHttp extends HttpExecutor<ReturnType<typeof request>> {
  createRequest = request

  /**
   * Wraps the library's callback-style download in a promise tied to the cancellation token.
   * Cancelling rejects the promise, and onCancel lets doDownload register how to abort its
   * request.
   */
  download = (url: URL, destination: string, options: DownloadOptions) =>
    options.cancellationToken.createPromise<null>((resolve, reject, onCancel) => {
      const target: RequestOptions = {}
      configureRequestUrl(url, target)
      this.doDownload(
        target,
        {
          destination,
          options,
          responseHandler: null,
          onCancel,
          callback: (error) => (error ? reject(error) : resolve(null)),
        },
        0,
      )
    })
}

/** Starts the installed client's updater, and a service that offers it a new version. */
async function open() {
  const folder = mkdtempSync(join(tmpdir(), 'updates-'))
  undo.push(() => rmSync(folder, { recursive: true }))
  // Port 0 lets the system choose a free port, which is known only once the server is listening.
  // Hence the wait before the address is read.
  const server = serve(createService({ reminders: 0 })).listen(0, '127.0.0.1')
  await once(server, 'listening')
  undo.push(() => {
    // close() alone waits for open connections, and a request that is deliberately left unanswered
    // would hold it up.
    server.closeAllConnections()
    server.close()
  })
  const origin = `http://127.0.0.1:${String((server.address() as AddressInfo).port)}`
  const dev = async (path: string, body: object) =>
    (
      await fetch(`${origin}/dev/${path}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(body),
      })
    ).text()
  const release = async (options: object) =>
    JSON.parse(await dev('release', options)) as {
      update_manifest_url: string
      update_public_key: string
    }

  const settings = join(folder, 'app-update.yml')
  // The library reads this file before downloading. The named directory lies under baseCachePath,
  // so downloads end up in the temporary folder and disappear with it.
  writeFileSync(settings, 'updaterCacheDirName: downloads\n')
  const install = vi.fn()
  let installerPath: () => string = () => ''
  const newFacility = () => {
    const library = new NsisUpdater(null, {
      version: '1.0.0',
      name: 'oa',
      isPackaged: true,
      appUpdateConfigPath: settings,
      userDataPath: folder,
      baseCachePath: folder,
      whenReady: () => Promise.resolve(),
      relaunch: () => undefined,
      quit: () => undefined,
      onQuit: () => undefined,
    })
    // Replaces the two parts that need Electron or would act on the machine: the HTTP client, and
    // the call that quits and runs the installer.
    Object.assign(library, { httpExecutor: new PlainHttp(), quitAndInstall: install })
    library.logger = null
    // Read at each call, because the library knows the path only after a download. The cast
    // reaches a member that its type doesn't expose.
    installerPath = () => (library as unknown as { installerPath: string }).installerPath
    return createUpdateInstaller(library, new CancellationToken())
  }
  // Published before the updater is created, which needs the manifest's address and the public key
  // from the reply.
  const offer = await release({ version: '2.0.0' })
  const updater = createUpdater({ ...offer, http_timeout_seconds: 5, api_version: 1 }, () => null, {
    fetch,
    version: '1.0.0',
    openInstaller: () => Promise.resolve(newFacility()),
    warnForced: () => Promise.resolve(),
  })
  // Cuts the last path segment: `/updates/update_manifest.json` becomes `/updates/`, the folder
  // that also serves `latest.yml`.
  const feed = offer.update_manifest_url.replace(/[^/]*$/, '')
  const fault = (fault: object) => dev('faults', fault)
  // The installer path is wrapped in a function because newFacility() replaces the variable later;
  // passing its present value would keep the empty default.
  return { release, fault, feed, newFacility, updater, install, installer: () => installerPath() }
}

test('a published version is downloaded, and installed on request', async () => {
  const { updater, install, installer } = await open()
  expect(await updater.check()).toEqual({
    status: 'optional',
    message: '新版本 2.0.0 已下载，点窗口左下角的「立即更新」安装',
  })
  expect(String(readFileSync(installer()))).toContain('installer of 2.0.0')
  expect((await updater.install()).status).toBe('optional')
  // The arguments ask for an installer that isn't silent and for a restart of the app afterwards.
  expect(install).toHaveBeenCalledExactlyOnceWith(false, true)
})

test("an installer that is changed between check and installation isn't run", async () => {
  const { updater, install, installer } = await open()
  await updater.check()
  // Overwrites one byte and keeps the length, so comparing sizes wouldn't notice the change; the
  // checksum has to.
  writeFileSync(installer(), readFileSync(installer()).fill('x', 0, 1))
  expect(await updater.install()).toEqual({
    status: 'rejected',
    message: '下载的安装包与签名清单不一致，已拒绝安装',
  })
  // The refusal also discards the pending update, so a second request can't install it.
  expect([updater.pending(), install.mock.calls]).toEqual([null, []])

  // The next download doesn't reuse the changed file.
  await updater.check()
  expect((await updater.install()).status).toBe('optional')
})

test("an update that is altered, incomplete, older or redirected isn't installed", async ({
  skip,
}) => {
  skip(process.platform === 'win32', "Windows can't delete a folder with an open file")
  const { release, fault, updater, install } = await open()
  // Downloads the valid 2.0.0 first. The final expectations thus also show that this earlier
  // download isn't installed after the failed checks.
  await updater.check()
  const seen: string[] = []
  const check = async () => seen.push((await updater.check()).message)

  // The content is swapped after signing: the manifest verifies, but the download doesn't match
  // its checksum.
  await release({ version: '2.1.0', content: 'something else' })
  await check()
  await release({ version: '2.2.0' })
  // Cuts the installer short up to 20 times, so that a repeated request doesn't get the whole
  // file.
  await fault({ path: '*.exe', cut: true, times: 20 })
  await check()
  // Correctly signed, but older than the installed 1.0.0, so the client reports that it is up to
  // date.
  await release({ version: '0.9.0' })
  await check()
  await fault({ path: '*.json', redirect: 'http://127.0.0.1:1/', times: 1 })
  await check()

  expect(seen).toEqual([
    '新版本下载失败，稍后会再试',
    '新版本下载失败，稍后会再试',
    '已是最新版本',
    '更新清单取不到',
  ])
  expect((await updater.install()).status).toBe('none')
  expect(install).not.toHaveBeenCalled()
})

test('a stalled download can be cancelled, and the next attempt succeeds', async () => {
  const { fault, feed, newFacility, updater } = await open()
  // Applies to one request, so the check at the end gets its installer.
  await fault({ path: '*.exe', silent: true, times: 1 })
  const stalled = newFacility()
  // The feed must be read first; it tells the library which file to download.
  await stalled.readFeed(feed)
  const stop = new AbortController()
  const download = stalled.download(stop.signal, () => undefined)
  // Leaves the request time to start, so that a running download is cancelled.
  setTimeout(() => stop.abort(), 200)
  await expect(download).rejects.toThrow('cancelled')
  expect((await updater.check()).status).toBe('optional')
})
