/**
 * Configures the Windows installer, which installs the client for one user, without questions. The
 * update feed is created beside the installer.
 */
import type { Configuration } from 'electron-builder'
import { APP_ID, BUILT_IN } from '../src/host/config/deployment'

export default {
  appId: APP_ID,
  productName: '岚禾百货·OA',
  // ASCII only: the client rejects update manifests with other file names.
  artifactName: 'lanhe-oa-${version}.${ext}',
  directories: { output: 'dist/package' },
  // electron-builder adds the `dependencies` of package.json itself.
  files: ['dist/{pages,shell}/**', '!dist/pages/{gallery.html,assets/gallery-*}'],
  extraResources: [
    { from: 'resources', to: '.', filter: ['icon.ico', 'tray.png', 'voice_samples/*.mp3'] },
  ],
  win: { icon: 'resources/icon.ico', executableName: 'lanhe-oa' },
  publish: {
    provider: 'generic',
    url: new URL('.', BUILT_IN.production.update_manifest_url).href,
  },
  npmRebuild: false,
} satisfies Configuration
