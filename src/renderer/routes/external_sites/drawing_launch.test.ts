/*
 * Takes `createDrawingLaunch` through its steps with fake host calls, recorded toasts and a timer
 * that is released by hand. Each test gets a new instance from `create`, whose host calls succeed
 * unless the test replaces them. To act in the middle of an operation, a test starts it without
 * awaiting it, closes or resets the dialog, and only then settles or awaits the result.
 */
import { expect, test, vi } from 'vitest'
import type { PixoraDownload, PixoraInstall, PixoraLaunch } from '../../../shared/drawing'
import { recordToasts } from '../../base/model_kit/testing'
import { createDrawingLaunch } from './drawing_launch'

function create() {
  const { recorded, toast } = recordToasts()
  const launch = vi.fn<() => Promise<PixoraLaunch>>().mockResolvedValue({ status: 'started' })
  const download = vi
    .fn<() => Promise<PixoraDownload>>()
    .mockResolvedValue({ status: 'ready', version: '1.2' })
  const install = vi.fn<() => Promise<PixoraInstall>>().mockResolvedValue({ status: 'started' })
  let release: () => void = () => undefined
  // Ignores the delay and keeps only the latest callback, so the test decides when the busy time
  // ends. Clearing does nothing here.
  const timers = { setTimeout: (run: () => void) => (release = run), clearTimeout: vi.fn() }
  const drawing = createDrawingLaunch({
    launch,
    download,
    install,
    toast,
    timers,
    rememberScreen: () => () => true,
  })
  // The wrapper reads `release` at the time of the call. Returning `release` itself would hand out
  // the initial empty function.
  return { drawing, recorded, launch, download, install, releaseButton: () => release() }
}

/** A promise that the test resolves. */
function deferred<T>() {
  let settle: (value: T) => void = () => undefined
  const promise = new Promise<T>((resolve) => (settle = resolve))
  return { promise, resolve: (value: T) => settle(value) }
}

const PIXORA = 'Pixora 澜图工坊客户端'

test('a double click starts the application once, and the button stays disabled for a while', async () => {
  const { drawing, recorded, launch, releaseButton } = create()
  // The first call sets `isStarting` before it first waits, so the second one finds it set and
  // returns without calling the host.
  await Promise.all([drawing.start(), drawing.start()])
  expect(launch).toHaveBeenCalledOnce()
  expect(recorded).toEqual([`info: 正在打开 ${PIXORA}`])
  expect([drawing.isOpen(), drawing.state.isBusy]).toEqual([false, true])
  releaseButton()
  expect(drawing.state.isBusy).toBe(false)
})

test('a missing application is downloaded and installed, and another click during the download does nothing', async () => {
  const { drawing, launch, download, install } = create()
  launch.mockResolvedValue({ status: 'not_installed' })
  await drawing.start()
  expect(drawing.state.step).toMatchObject({ kind: 'notice' })
  const fetched = deferred<PixoraDownload>()
  download.mockReturnValue(fetched.promise)
  const downloading = drawing.download()
  // During a download `start` only brings the dialog back, so the single launch counted at the end
  // is the first click's.
  await drawing.start()
  drawing.noteProgress({ received: 1, total: 2 })
  expect(drawing.state.step).toEqual({ kind: 'downloading', progress: { received: 1, total: 2 } })
  fetched.resolve({ status: 'ready', version: '1.2' })
  await downloading
  expect(drawing.state.step).toEqual({ kind: 'ready', version: '1.2' })
  await drawing.install()
  expect(drawing.isOpen()).toBe(false)
  expect([launch, install].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})

test('if the dialog is closed during a download, a toast reports the result and the next click reopens the dialog', async () => {
  const { drawing, recorded, launch, download } = create()
  const fetched = deferred<PixoraDownload>()
  download.mockReturnValue(fetched.promise)
  const downloading = drawing.download()
  drawing.close()
  expect(drawing.isOpen()).toBe(false)
  fetched.resolve({ status: 'ready', version: '1.2' })
  await downloading
  expect(drawing.isOpen()).toBe(false)
  expect(recorded).toEqual([`success: ${PIXORA}下载好了，再点一次「智能绘图」就能运行`])
  await drawing.start()
  expect([drawing.isOpen(), drawing.state.step.kind]).toEqual([true, 'ready'])
  expect(launch).not.toHaveBeenCalled()
})

test('if the dialog is closed during a download or installation that then fails, only a toast appears', async () => {
  const { drawing, recorded, download, install } = create()
  download.mockResolvedValue({ status: 'failed', message: '下载失败' })
  install.mockResolvedValue({ status: 'failed', message: '安装失败' })
  for (const run of [drawing.download, drawing.install]) {
    // Runs up to the host call, so the step is already set when `close` follows, and closing
    // minimizes the dialog instead of clearing the step.
    const running = run()
    drawing.close()
    await running
    expect(drawing.isOpen()).toBe(false)
  }
  expect(recorded).toEqual(['error: 下载失败', 'error: 安装失败'])
})

const broken = () => Promise.reject(new Error('no response'))

test.each<[string, (made: ReturnType<typeof create>) => Promise<void>, string]>([
  [
    'start',
    ({ drawing, launch }) => (launch.mockImplementation(broken), drawing.start()),
    '没能打开',
  ],
  [
    'download',
    ({ drawing, download }) => (download.mockImplementation(broken), drawing.download()),
    '没有成功',
  ],
  [
    'installation',
    ({ drawing, install }) => (install.mockImplementation(broken), drawing.install()),
    '没有成功',
  ],
  [
    'start after the installation',
    ({ drawing, install }) => {
      // The installation itself worked here, so `install` reports this as a failed start, with the
      // text for that.
      install.mockResolvedValue({ status: 'launch_failed', reason: 'blocked' })
      return drawing.install()
    },
    '没能打开',
  ],
])('a failed %s is reported in the dialog, which can be closed', async (_, fail, text) => {
  const made = create()
  await fail(made)
  expect(made.drawing.isOpen()).toBe(true)
  // Searches the whole step, because a failed start puts its text in `notice` and a failed
  // download in `text`.
  expect(JSON.stringify(made.drawing.state.step)).toContain(text)
  made.drawing.close()
  expect(made.drawing.state.step.kind).toBe('none')
})

test("after a change of person, the result of the previous person's start is ignored", async () => {
  const { drawing, recorded, launch } = create()
  const old = deferred<PixoraLaunch>()
  launch.mockReturnValueOnce(old.promise)
  const starting = drawing.start()
  // Resetting clears `isStarting`, so the next start isn't skipped, and makes the pending result
  // outdated. The one recorded toast comes from the second start; the late `not_installed` opens
  // no dialog.
  drawing.reset()
  await drawing.start()
  old.resolve({ status: 'not_installed' })
  await starting
  expect(recorded).toHaveLength(1)
  expect(drawing.isOpen()).toBe(false)
})
