/*
 * Sets up ESLint: strict typed rules for TypeScript, plain ones for JavaScript, hook rules for the
 * interface, a check of file names, and a map of which folder may import which. The map rests on
 * two helpers: `mayImport` writes one permission, and `upTo` derives from the order of
 * `pageLayers` what a layer may reach. Imports between the mapped folders are forbidden unless a
 * policy allows them, so a new folder needs both an element and a policy.
 */
import js from '@eslint/js'
import boundaries from 'eslint-plugin-boundaries'
import hooks from 'eslint-plugin-react-hooks'
import { defineConfig } from 'eslint/config'
import ts from 'typescript-eslint'
import { fileNames } from './scripts/lintFileNames.js'

/**
 * The globs for the hook rules, the elements and the open files are built from this path. If the
 * folder moves without it, the hook rules match no files and report nothing.
 */
const page = 'src/renderer'

/**
 * The folders of the interface. Each may import from itself and from those before it. Features may import only the open
 * files of other features.
 */
const pageLayers = ['platform', 'lib', 'workspace', 'ui', 'table', 'page', 'feature', 'app']

/**
 * Absolute, so the resolver is found whatever folder ESLint starts in. It turns import paths into
 * files, which the boundary rules then assign to folders.
 */
const aliases = `${import.meta.dirname}/scripts/lintAliases.cjs`

/** @param {string} type @param {string[]} types */
const mayImport = (type, types) => ({ from: { element: { type } }, allow: { to: { element: { types } } } })

/** @param {string} layer */
const upTo = (layer) => [
  'shared',
  ...pageLayers.slice(0, pageLayers.indexOf(layer)),
  ...(layer === 'feature' ? [] : [layer]),
]

/**
 * Order matters: where several entries match a file, the later one wins, which is how JavaScript
 * loses the typed rules. The first entry holds nothing but `ignores` and so applies to the whole
 * run. For the layers, `upTo('table')` gives shared, platform, lib, workspace, ui and table.
 * `upTo('feature')` leaves out feature itself, because two narrower policies handle it: one allows
 * files of the feature with the same captured name, the other the open files of any feature.
 * Policies add up, so features and app also get the samples.
 */
export default defineConfig(
  { ignores: ['dist', 'node_modules', 'src/shell/native/types', '**/*.cjs'] },
  js.configs.recommended,
  ts.configs.strictTypeChecked,
  {
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      '@typescript-eslint/restrict-template-expressions': ['error', { allowNumber: true }],
      '@typescript-eslint/no-confusing-void-expression': ['error', { ignoreArrowShorthand: true }],
      '@typescript-eslint/no-unnecessary-condition': ['error', { allowConstantLoopConditions: true }],
    },
  },
  {
    files: ['**/*.js'],
    extends: [ts.configs.disableTypeChecked],
    languageOptions: {
      globals: {
        process: 'readonly',
        console: 'readonly',
        fetch: 'readonly',
        setTimeout: 'readonly',
        clearTimeout: 'readonly',
        AbortSignal: 'readonly',
      },
    },
  },
  {
    ignores: ['**/*.test.{ts,tsx}', '**/*.config.{ts,js}', `${page}/public/*`],
    plugins: { nuvra: { rules: { fileNames } } },
    rules: { 'nuvra/fileNames': 'error' },
  },
  // A route's handler must be async for its response to be typed, even if it awaits nothing.
  { files: ['src/server/**/*.ts'], rules: { '@typescript-eslint/require-await': 'off' } },
  {
    files: [`${page}/**/*.{ts,tsx}`],
    extends: [hooks.configs.flat['recommended-latest']],
    // The compiler silently skips code that it doesn't support. Such a component, and all below it, would render again
    // each time.
    rules: { 'react-hooks/todo': 'error', 'react-hooks/unsupported-syntax': 'error' },
  },
  {
    files: ['{src,samples}/**/*.{ts,tsx}'],
    ignores: ['**/*.test.{ts,tsx}', 'src/server/testing.ts'],
    plugins: { boundaries },
    settings: {
      'import/resolver': { [aliases]: {} },
      'boundaries/elements': [
        { type: 'platform', pattern: `${page}/lib/platform` },
        { type: 'feature', pattern: `${page}/features/*`, capture: ['name'] },
        ...['ui', 'table', 'page'].map((type) => ({ type, pattern: `${page}/components/${type}` })),
        ...['lib', 'workspace', 'app'].map((type) => ({ type, pattern: `${page}/${type}` })),
        ...['bridge', 'main', 'server', 'shared', 'shell'].map((type) => ({ type, pattern: `src/${type}` })),
        { type: 'samples', pattern: 'samples' },
      ],
      'boundaries/files': [
        {
          category: 'open',
          pattern: `${page}/features/*/{model,settings,data,toolbar,panel,parts}.{ts,tsx}`,
        },
        // Links between pages belong to every page type, and the running focus session to the whole application.
        { category: 'open', pattern: `${page}/features/links/*` },
        { category: 'open', pattern: `${page}/features/focus/runningSession.ts` },
      ],
    },
    rules: {
      'boundaries/dependencies': [
        'error',
        {
          default: 'disallow',
          message:
            'Imports run one way, as CONTRIBUTING.md says. Of another feature only its model, settings, data, toolbar, panel and parts are open.',
          policies: [
            { allow: { to: { module: { origin: ['external', 'core'] } } } },
            mayImport('shared', ['shared']),
            mayImport('samples', ['samples', 'shared']),
            mayImport('server', ['server', 'samples', 'shared']),
            mayImport('bridge', ['bridge']),
            mayImport('shell', ['shell', 'bridge']),
            mayImport('main', ['main', 'shell', 'bridge', 'shared']),
            mayImport('platform', ['bridge']),
            ...pageLayers.map((type) => mayImport(type, upTo(type))),
            mayImport('feature', ['samples']),
            mayImport('app', ['samples']),
            {
              from: { element: { type: 'feature' } },
              allow: {
                to: { element: { type: 'feature', captured: { name: '{{ from.element.captured.name }}' } } },
              },
            },
            {
              from: { element: { type: 'feature' } },
              allow: { to: { element: { type: 'feature' }, file: { categories: 'open' } } },
            },
          ],
        },
      ],
    },
  },
)
