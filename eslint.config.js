import js from '@eslint/js'
import boundaries from 'eslint-plugin-boundaries'
import hooks from 'eslint-plugin-react-hooks'
import { defineConfig } from 'eslint/config'
import ts from 'typescript-eslint'

const page = 'src/renderer'

/** Which folder of the interface may import from which: always down the list, never up. */
const layers = ['lib', 'workspace', 'components', 'features', 'app']

export default defineConfig(
  { ignores: ['dist', 'node_modules', 'src/shell/native/types'] },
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
      globals: { process: 'readonly', console: 'readonly', fetch: 'readonly', setTimeout: 'readonly' },
    },
  },
  { files: [`${page}/**/*.{ts,tsx}`], extends: [hooks.configs.flat['recommended-latest']] },
  {
    files: [`${page}/**/*.{ts,tsx}`],
    ignores: ['**/*.test.{ts,tsx}'],
    plugins: { boundaries },
    settings: {
      'import/resolver': { node: { extensions: ['.ts', '.tsx'] } },
      'boundaries/elements': [
        { type: 'feature', pattern: `${page}/features/*`, capture: ['name'] },
        ...layers.filter((name) => name !== 'features').map((type) => ({ type, pattern: `${page}/${type}` })),
      ],
      'boundaries/files': [
        { category: 'shared', pattern: `${page}/features/*/{model,settings,data,toolbar,panel}.{ts,tsx}` },
      ],
    },
  },
)
