/*
 * Runs electron-builder with the installer's own configuration in a temporary folder and checks
 * what ends up in the Windows package. `pack` provides a minimal Electron folder, builds from it
 * and returns the path of the packaged `resources`. The test lists the folders there, and finally
 * starts Node inside the packaged app to load one of its dependencies.
 */
import { Arch, build, Platform } from 'electron-builder'
import { execFileSync } from 'node:child_process'
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import installer from '../dev/installer'

/** Packages the client as for the installer, but with an empty file in place of Electron. */
async function pack() {
  const folder = await mkdtemp(join(tmpdir(), 'oa-package-'))
  // Registered before the build, so the folder is also removed when packaging or a later check
  // fails.
  onTestFinished(() => rm(folder, { recursive: true }))
  const shell = join(folder, 'shell')
  for (const part of ['resources', 'locales']) await mkdir(join(shell, part), { recursive: true })
  await writeFile(join(shell, 'electron.exe'), '')
  await build({
    targets: Platform.WINDOWS.createTarget('dir', Arch.x64),
    config: {
      ...installer,
      directories: { output: join(folder, 'package') },
      electronDist: shell,
      asar: false,
      win: { ...installer.win, signAndEditExecutable: false },
    },
  })
  return join(folder, 'package', 'win-unpacked', 'resources')
}

test('the installer contains the client and its runtime packages, and nothing that only the build needs', async () => {
  const resources = await pack()
  const app = join(resources, 'app')
  expect((await readdir(resources)).sort()).toEqual(['app', 'icon.ico', 'tray.png'])
  expect((await readdir(app)).sort()).toEqual(['dist', 'node_modules', 'package.json'])
  expect((await readdir(join(app, 'dist'))).sort()).toEqual(['pages', 'shell'])
  expect((await readdir(join(app, 'dist', 'shell'))).sort()).toEqual(['bridge.cjs', 'main.js'])
  const pages = await readdir(join(app, 'dist', 'pages'), { recursive: true })
  expect(pages).toEqual(expect.arrayContaining(['main.html', 'ai_window.html', 'popup.html']))
  expect(pages.filter((name) => name.includes('gallery'))).toEqual([])

  const packages = await readdir(join(app, 'node_modules'))
  for (const name of ['vue', '@vue', 'element-plus', '@element-plus', 'echarts', 'electron'])
    expect(packages).not.toContain(name)
  // Loading the module also fails if a package that it requires at the start is absent, which the
  // list of names wouldn't show. `NsisUpdater` is a class, so `typeof` gives `function`, and
  // `console.log` adds the line break.
  const loads = "console.log(typeof require('electron-updater').NsisUpdater)"
  expect(execFileSync(process.execPath, ['-e', loads], { cwd: app, encoding: 'utf8' })).toBe(
    'function\n',
  )
})
