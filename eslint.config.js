import { readdirSync } from 'node:fs'
import js from '@eslint/js'
import { defineConfig } from 'eslint/config'
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript'
import importX from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import ts from 'typescript-eslint'
import { slips } from './scripts/slips.mjs'

/** What each feature is about, and which others it may use, through their `index.ts` only. */
const features = {
  dictionary: [], // the download of coded values and fee parameters
  reading: ['dictionary'], // the screens on which meters are read, and what becomes of a reading
  tasks: ['dictionary', 'reading'], // a reader's day: books and customers, their download, the upload, periodic checks
  workflow: ['dictionary'], // bills of the workflow engine: lists of them, what they hold, decisions, also offline
  installation: ['workflow'], // what such a bill asks for on site: households and their meters, records, delays
  meters: ['dictionary', 'tasks'], // meters are changed or removed, water is stopped or runs again
  stock: [], // meters come into the warehouse and leave it; work on equipment beside them
  census: ['tasks'], // the survey of all meters (普查), and its audit
  inspection: ['tasks'], // an inspector's rounds, with his track
  customers: [], // the search for a customer, and all about one
  arrears: [], // visits to customers who owe, and special treatment of their fees
  printing: [], // notices and receipts on paper
  attendance: [], // clocking in, and visits to a site
  supplyInspection: [], // results of pump houses, which web apps hand over
  portal: ['supplyInspection'], // signing in, home, menus, messages, settings, web apps in a frame
}

/** Each engine may use those before it. */
const engines = ['outbox', 'photos', 'forms', 'lists', 'records']

/** The same for the folders of the two largest features, whose `index.ts` tells what each holds. */
const reading = ['rules', 'upload', 'phone', 'parts', 'profiles', 'session', 'actions', 'view']
const workflow = ['entry', 'map', 'decisions', 'lists', 'offline', 'bill', 'form']

/** The floors of the house, the lowest first. A module imports from its own floor and those below. */
const floors = [
  ['platform'],
  ['store', 'http', 'config'],
  ['components', 'common', 'theme'],
  ['api'],
  ['engines'],
  ['features'],
  ['pages', 'pages.ts'],
  ['start', 'App.vue', 'main.ts'],
]

// A folder that no list here names would escape every rule below.
const places = [
  ['src', floors.flat()],
  ['src/features', Object.keys(features)],
  ['src/engines', engines],
]
for (const [folder, known] of places) {
  const unknown = readdirSync(folder).filter(
    (name) => !known.includes(name) && !name.endsWith('.test.ts'),
  )
  if (unknown.length) throw new Error(`eslint.config.js doesn't know ${folder}/${unknown}`)
}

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

/** Of these folders each uses only those before it. Tests and their helpers may use them all. */
const inOrder = (parent, folders) =>
  folders.slice(0, -1).map((folder, at) => ({
    target: `./${parent}/${folder}/**/!(*.test|*.fake).{ts,vue}`,
    from: folders.slice(at + 1).map((later) => `./${parent}/${later}`),
    message: `In ${parent} each folder uses only those before it: ${folders.join(', ')}.`,
  }))

const throughTheDoor = Object.entries(features).flatMap(([feature, used]) =>
  Object.keys(features)
    .filter((other) => other !== feature)
    .map((other) => ({
      target: `./src/features/${feature}`,
      from: `./src/features/${other}`,
      ...(used.includes(other)
        ? { except: ['./index.ts'], message: `Use only what ${other}/index.ts offers.` }
        : { message: `${feature} doesn't use ${other}: see the table in eslint.config.js.` }),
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
    languageOptions: { parserOptions: { projectService: true, extraFileExtensions: ['.vue'] } },
    plugins: { velmora: slips },
    rules: {
      // Work whose end nobody awaits fails unseen: where that is meant, `void` says so.
      '@typescript-eslint/no-floating-promises': 'error',
      'velmora/lost-await': ['error', 'error-handling-correctness-only'],
      'velmora/promise-as-answer': ['error', { checksVoidReturn: false }],
      'velmora/each-unawaited': 'error',
      // The type checker knows better.
      'no-undef': 'off',
      'vue/multi-word-component-names': 'off',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      '@typescript-eslint/consistent-type-imports': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
    },
  },
  {
    files: ['{src,demo}/**/*.{ts,vue}'],
    plugins: { 'import-x': importX },
    settings: {
      // The rules read the imports of other modules only where a parser for them is named.
      'import-x/parsers': { '@typescript-eslint/parser': ['.ts'] },
      'import-x/resolver-next': [
        createTypeScriptImportResolver({
          project: ['tsconfig.app.json', 'tsconfig.node.json'],
          noWarnOnMultipleProjects: true,
        }),
      ],
    },
    rules: {
      'import-x/no-restricted-paths': [
        'error',
        {
          zones: [
            ...onlyDownwards,
            ...inOrder('src/engines', engines),
            ...inOrder('src/features/reading', reading),
            ...inOrder('src/features/workflow', workflow),
            ...throughTheDoor,
          ],
        },
      ],
      'import-x/no-cycle': ['error', { includeTypes: true }],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/platform/**', 'src/**/*.test.ts'],
    rules: {
      'no-restricted-globals': ['error', ...thePhone],
      'velmora/unseen-refusal': 'error',
      'velmora/whose-bills': 'error',
    },
  },
  {
    files: ['tests/**/*.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: "CallExpression[callee.property.name='last']",
          message:
            'The last one may belong to a page that is about to be covered: use screen() of tests/steps.ts.',
        },
      ],
    },
  },
  {
    files: ['**/*.{js,mjs}'],
    languageOptions: { globals: globals.node },
  },
)
