// Builds the interface, the two Node programs and the script of the window into `dist/`.
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'vite'
import { root, stateOfSources } from './setup.js'

/** @typedef {import('vite').InlineConfig} Config */

/** Vite lists the packages in each program here, with their licences, for `npm run package`. */
const license = { fileName: '.vite/license.json' }

/** @param {string} name @param {string} entry @returns {Config} */
function program(name, entry) {
  return {
    configFile: false,
    root,
    logLevel: 'warn',
    ssr: { noExternal: true, external: ['better-sqlite3'] },
    build: {
      ssr: true,
      license,
      target: 'node20',
      outDir: join(root, 'dist', name),
      emptyOutDir: true,
      rolldownOptions: { input: { [entry]: join(root, 'src', name, `${entry}.ts`) } },
    },
  }
}

export const programs = [program('server', 'main'), program('main', 'index')]

/** @type {Config} */
export const windowScript = {
  configFile: false,
  root,
  logLevel: 'warn',
  build: {
    target: 'firefox102',
    license,
    outDir: join(root, 'dist/shell'),
    emptyOutDir: true,
    lib: { entry: join(root, 'src/shell/native/gjs/shell.ts'), formats: ['es'], fileName: () => 'shell.js' },
    rolldownOptions: { external: /^gi:/ },
  },
}

/** @type {Config} */
const page = { configFile: join(root, 'vite.config.ts'), logLevel: 'warn', build: { license } }

/** Everything in `dist`. */
export const parts = [page, ...programs, windowScript]

export async function buildAll() {
  const state = stateOfSources()
  await Promise.all(parts.map((config) => build(config)))
  mkdirSync(join(root, 'dist'), { recursive: true })
  writeFileSync(join(root, 'dist', '.built'), state)
}

if (process.argv[1] === import.meta.filename) await buildAll()
