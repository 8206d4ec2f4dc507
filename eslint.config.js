import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript'
import importX from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import tseslint from 'typescript-eslint'
import { readdirSync } from 'node:fs'
import vueParser from 'vue-eslint-parser'

/** Which room may not import from which: [folder, the folders closed to it, why]. */
const CLOSED_DOORS = [
  ['src/core', ['src/!(core)', 'dev', 'tests'], 'core imports nothing of ours'],
  ['src/shared', ['src/!(core|shared)', 'dev', 'tests'], 'shared imports core only'],
  ['src/host', ['src/renderer', 'src/bridge', 'dev', 'tests'], 'host imports core and shared'],
  ['src/bridge', ['src/renderer', 'src/host', 'dev', 'tests'], 'bridge imports core and shared'],
  ['src/renderer', ['src/host', 'src/bridge', 'dev', 'tests'], 'pages import core and shared'],
  ['src/renderer/src/libs', ['src/renderer/src/td'], 'libs know no view'],
]

const SCREENS = 'src/renderer/src/td/pages'
for (const { name } of readdirSync(SCREENS, { withFileTypes: true }).filter((each) =>
  each.isDirectory(),
)) {
  CLOSED_DOORS.push([
    `${SCREENS}/${name}`,
    [`${SCREENS}/!(${name})`],
    'a screen imports no other screen',
  ])
}

const SHELL = 'src/renderer/src/td/shell'
/** What a screen may know of the frame around it. */
const WAYS = 'addresses|jumps|routing'

const zones = [
  ...CLOSED_DOORS.flatMap(([target, closed, message]) =>
    closed.map((from) => ({ target: `./${target}/**/*`, from: `./${from}/**/*`, message })),
  ),
  {
    target: './src/renderer/src/td/*',
    from: `./src/renderer/src/td/{shell,pages}/**/*`,
    message: 'shared components know no screen and no frame',
  },
  {
    target: `./${SCREENS}/**/*`,
    from: `./${SHELL}/!(${WAYS}).*`,
    message: 'of the frame, a screen knows the ways to other screens only',
  },
]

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
      // Read by the parser of .vue files, also when a .ts file imports one.
      parserOptions: { parser: '@typescript-eslint/parser' },
    },
    settings: {
      'import-x/resolver-next': [
        createTypeScriptImportResolver({
          project: ['tsconfig.json', 'src/renderer/tsconfig.json'],
          noWarnOnMultipleProjects: true,
        }),
      ],
      'import-x/extensions': ['.ts', '.js', '.vue'],
      'import-x/parsers': { '@typescript-eslint/parser': ['.ts'], 'vue-eslint-parser': ['.vue'] },
    },
    rules: {
      'import-x/no-cycle': 'error',
      'import-x/no-restricted-paths': ['error', { basePath: import.meta.dirname, zones }],
      '@typescript-eslint/no-non-null-assertion': 'error',
      '@typescript-eslint/consistent-type-imports': 'error',
      'max-lines-per-function': ['warn', { max: 150, skipBlankLines: true, skipComments: true }],
    },
  },
  {
    files: ['src/**/*.ts', 'dev/**/*.ts', 'tests/**/*.ts'],
    ignores: ['dev/bench/pages/**', 'dev/bench/growth.bench.ts'],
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
      // The formatter lays templates out.
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-indent': 'off',
      'vue/html-closing-bracket-newline': 'off',
    },
  },
)
