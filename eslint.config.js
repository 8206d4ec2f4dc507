/*
 * Lints the repository and enforces its structure: which folder may import which, and which files
 * may use Electron, IPC calls or HTML rendering. The constants describe folders as ordered layers,
 * and `mayImportEarlier` turns that order into policies. An import within `src` that no policy
 * allows is an error, so moving an entry in a layer list changes what it may import and who may
 * import it. The exported list applies the rules by file pattern.
 */
import boundaries from 'eslint-plugin-boundaries'
import importX from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import tseslint from 'typescript-eslint'
import vueParser from 'vue-eslint-parser'

/** The layers of the main process: each may import only `core`, `shared` and those before it. */
const HOST_LAYERS = [
  'base',
  'config',
  'service',
  'login',
  'windows',
  'voice',
  'preferences',
  'reminders',
  'updates',
  'legacy_clients',
  'assistant',
  'drawing_app',
].map((name) => ({ type: `host/${name}`, pattern: `src/host/${name}` }))
/**
 * The layers of the pages: each may import only `core`, `shared` and those before it. An area's
 * folder `shared` is public; everything else in the area is private.
 */
const PAGE_LAYERS = [
  { type: 'renderer/base', pattern: 'src/renderer/base' },
  { type: 'renderer/kit', pattern: 'src/renderer/kit' },
  { type: 'renderer/routes', pattern: 'src/renderer/routes' },
  { type: 'area/shared', pattern: 'src/renderer/areas/*/shared', capture: ['area'] },
  { type: 'area', pattern: 'src/renderer/areas/*', capture: ['area'] },
  { type: 'renderer/frame', pattern: 'src/renderer/frame' },
  { type: 'renderer/windows', pattern: 'src/renderer/windows' },
]
/**
 * Host, bridge and page layers may all import these two. `shared` may import `core`, but `core`
 * may import only itself.
 */
const GROUND = [
  { type: 'core', pattern: 'src/core' },
  { type: 'shared', pattern: 'src/shared' },
]
/**
 * Described only so that the plugin recognises imports that lead there. No policy names them, so
 * `src` may not import them.
 */
const OUTSIDE = [
  { type: 'dev', pattern: 'dev' },
  { type: 'tests', pattern: 'tests' },
]
/**
 * Stands for what lies in `src/host` outside the layer folders, such as `main.ts`. It goes last in
 * the list of host layers, so it may import all of them and none may import it.
 */
const HOST = { type: 'host', pattern: 'src/host' }
const BRIDGE = { type: 'bridge', pattern: 'src/bridge' }

const types = (layers) => layers.map(({ type }) => type)
/**
 * Builds one policy: files of type `from` may import elements of the types in `to`.
 */
const may = (from, ...to) => ({
  from: { element: { type: from } },
  allow: { to: { element: { type: to } } },
})
/** Each layer may import the ground layers and the layers before it, except private areas. */
const mayImportEarlier = (layers) =>
  layers.map(({ type }, at) =>
    may(
      type,
      ...types(GROUND),
      type,
      ...types(layers.slice(0, at)).filter((each) => each !== 'area'),
    ),
  )

/**
 * The order matters, as a later policy overrides an earlier one. `mayImportEarlier` lets type
 * `area` import its own type, which covers every area; the `disallow` takes that back, and the
 * last policy restores it where both folders have the same name. So `areas/a` may import its own
 * files, but from `areas/b` only `areas/b/shared`.
 */
const policies = [
  may('core', 'core'),
  may('shared', ...types(GROUND)),
  may('bridge', 'bridge', ...types(GROUND)),
  ...mayImportEarlier([...HOST_LAYERS, HOST]),
  ...mayImportEarlier(PAGE_LAYERS),
  {
    from: { element: { type: 'area' } },
    disallow: { to: { element: { type: 'area' } } },
    message: 'Other areas are private: import only from their folder "shared"',
  },
  {
    from: { element: { type: ['area', 'area/shared'] } },
    allow: {
      to: { element: { type: 'area', captured: { area: '{{ from.element.captured.area }}' } } },
    },
  },
]
/**
 * The plugin fills in the braces, which gives, for example, "host/login may not import
 * host/windows".
 */
const WRONG_IMPORT =
  '{{ from.element.type }} may not import {{ to.element.type }}: see "Folders" in the README'

/** The only files in `src/host` that may use Electron. All others can be tested without it. */
const SHELL_ADAPTERS = [
  'src/host/main.ts',
  'src/host/base/client_files.ts',
  'src/host/**/electron_*.ts',
]
/**
 * Bans a call by the name of the variable it is made on: with `ipc|ipcMain` and `handle`,
 * `ipcMain.handle(…)` matches, but the same call on a variable with another name doesn't. `place`
 * appears only in the message; the exception itself is made in the exported list.
 */
const onlyIn = (place, object, method) => ({
  selector: `CallExpression[callee.object.name=/^(${object})$/][callee.property.name='${method}']`,
  message: `Only ${place} may call this`,
})
/**
 * ESLint doesn't merge the options of a rule: the last block that matches a file replaces them.
 * That is why the blocks for `guards.ts` and `page_window.ts` each repeat the ban that still holds
 * there and leave out their own. A new ban for all of `src/host` has to be added to those two
 * blocks as well.
 */
const HANDLE = onlyIn('guards.ts', 'ipc|ipcMain', 'handle')
const SEND = onlyIn('page_window.ts', 'contents|webContents', 'send')

/**
 * Names that render text as HTML. They are forbidden, as the text may come from anybody and the
 * pages' security policy doesn't stop Vue from rendering it.
 */
const MARKUP = {
  selector:
    ':matches(Identifier, VIdentifier)[name=/^(inner-?html|raw-?content|dangerouslyUseHTMLString)$/i]',
  message: 'Show texts as text, never as HTML',
}

/**
 * Later blocks override earlier ones, so the project's own settings must follow the presets.
 * `MARKUP` is registered under two rules: ESLint's own checks scripts, and the one from the Vue
 * plugin checks templates. The rules on promises need type information, so their block turns on
 * `projectService` and covers only TypeScript files.
 */
export default tseslint.config(
  { ignores: ['dist/', 'node_modules/', '.data/'] },
  ...tseslint.configs.strict,
  ...tseslint.configs.stylistic,
  ...vue.configs['flat/recommended'],
  {
    files: ['**/*.{js,ts,vue}'],
    plugins: { 'import-x': importX },
    languageOptions: {
      globals: { ...globals.node, ...globals.browser },
      // The parser for the scripts in .vue files.
      parserOptions: { parser: '@typescript-eslint/parser' },
    },
    rules: {
      '@typescript-eslint/no-non-null-assertion': 'error',
      '@typescript-eslint/consistent-type-imports': 'error',
      'import-x/order': [
        'error',
        { groups: [['builtin', 'external']], alphabetize: { order: 'asc', caseInsensitive: true } },
      ],
      'max-lines-per-function': ['warn', { max: 150, skipBlankLines: true, skipComments: true }],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    plugins: { boundaries },
    settings: {
      'boundaries/elements': [
        ...GROUND,
        BRIDGE,
        ...HOST_LAYERS,
        HOST,
        ...PAGE_LAYERS,
        ...OUTSIDE,
      ].map((layer) => ({
        ...layer,
        partialMatch: false,
      })),
      'boundaries/legacy-templates': false,
      // Without these extensions the plugin silently ignores nearly every import.
      'import/resolver': { node: { extensions: ['.ts', '.vue', '.js'] } },
    },
    rules: {
      'boundaries/dependencies': [
        'error',
        { default: 'disallow', message: WRONG_IMPORT, policies },
      ],
    },
  },
  {
    files: ['src/host/**/*.ts'],
    ignores: [...SHELL_ADAPTERS, 'src/host/**/*.test.ts'],
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [
            {
              name: 'electron',
              allowTypeImports: true,
              message:
                'Pass a function in instead: only main.ts and the electron_* adapters may use Electron',
            },
          ],
        },
      ],
    },
  },
  {
    files: ['src/host/**/*.ts'],
    ignores: ['src/host/**/*.test.ts'],
    rules: { 'no-restricted-syntax': ['error', HANDLE, SEND] },
  },
  { files: ['src/host/guards.ts'], rules: { 'no-restricted-syntax': ['error', SEND] } },
  {
    files: ['src/host/windows/page_window.ts'],
    rules: { 'no-restricted-syntax': ['error', HANDLE] },
  },
  {
    files: ['src/renderer/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts'],
    rules: { 'no-restricted-syntax': ['error', MARKUP] },
  },
  {
    files: ['src/**/*.ts', 'dev/**/*.ts', 'tests/**/*.ts'],
    ignores: ['dev/bench/pages/**', 'dev/bench/long_input.bench.ts'],
    languageOptions: { parserOptions: { projectService: true } },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
    },
  },
  {
    files: ['**/*.vue'],
    languageOptions: { parser: vueParser },
    rules: {
      'vue/multi-word-component-names': 'off',
      'vue/component-definition-name-casing': 'off',
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
      'vue/no-restricted-syntax': ['error', MARKUP],
      // Prettier formats the templates.
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-indent': 'off',
      'vue/html-closing-bracket-newline': 'off',
    },
  },
)
