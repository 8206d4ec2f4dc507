/** How the Windows installer is made: for one person, without questions, with the update feed beside it. */
import type { Configuration } from 'electron-builder'
import { APP_ID, BUILT_IN } from '../src/host/config/deployment'

export default {
  appId: APP_ID,
  productName: '岚禾百货·OA',
  // The signed manifest takes no other letters.
  artifactName: 'lanhe-oa-${version}.${ext}',
  directories: { output: 'dist/package' },
  // What the client needs of its packages comes by itself: the `dependencies` of package.json.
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
