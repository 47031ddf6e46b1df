import js from '@eslint/js'
import { defineConfig } from 'eslint/config'
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript'
import importX from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import ts from 'typescript-eslint'

const rooms = [
  'reading',
  'tasks',
  'portal',
  'printing',
  'workflow',
  'installation',
  'meters',
  'stock',
  'census',
  'customers',
]

/** The floors of the house, the lowest first. A module imports from its own floor and those below. */
const floors = [
  ['platform'],
  ['store', 'http', 'config'],
  ['components', 'api', 'common'],
  rooms,
  ['pages', 'pages.ts'],
  ['start', 'App.vue', 'main.ts'],
]

const onlyDownwards = floors.slice(0, -1).flatMap((floor, level) =>
  floor.map((folder) => ({
    target: `./src/${folder}`,
    from: floors
      .slice(level + 1)
      .flat()
      .map((above) => `./src/${above}`),
    message: `${folder} stands below it: hand the upper floor's function in at start instead.`,
  })),
)

const throughTheDoor = rooms.flatMap((room) =>
  rooms
    .filter((other) => other !== room)
    .map((other) => ({
      target: `./src/${room}`,
      from: `./src/${other}`,
      except: ['./index.ts'],
      message: `Another room uses only what ${other}/index.ts offers.`,
    })),
)

const thePhone = [
  'window',
  'navigator',
  'location',
  'history',
  'localStorage',
  'sessionStorage',
  'indexedDB',
  'caches',
  'fetch',
].map((name) => ({ name, message: 'The phone is reached through src/platform/ only.' }))

export default defineConfig(
  { ignores: ['dist', '.cache', 'test-results', 'public'] },
  js.configs.recommended,
  ...ts.configs.recommended,
  ...vue.configs['flat/essential'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
  },
  {
    files: ['**/*.{ts,vue}'],
    rules: {
      // The type checker knows better.
      'no-undef': 'off',
      'vue/multi-word-component-names': 'off',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      '@typescript-eslint/consistent-type-imports': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    plugins: { 'import-x': importX },
    settings: {
      'import-x/resolver-next': [
        createTypeScriptImportResolver({
          project: 'tsconfig.app.json',
          noWarnOnMultipleProjects: true,
        }),
      ],
    },
    rules: {
      'import-x/no-restricted-paths': ['error', { zones: [...onlyDownwards, ...throughTheDoor] }],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/platform/**', 'src/**/*.test.ts'],
    rules: { 'no-restricted-globals': ['error', ...thePhone] },
  },
  {
    files: ['**/*.{js,mjs}'],
    languageOptions: { globals: globals.node },
  },
)
