// Collects the licences of everything in a packaged copy.
import { existsSync, readFileSync, readdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { SetupError, root } from './setup.js'

/**
 * A package, as in the lists that Vite writes.
 * @typedef {{ name: string, version: string, identifier?: string, text?: string }} Package
 */

/** Packages that style sheets import. Vite does not list them. */
const STYLES = ['tailwindcss', '@fontsource-variable/hanken-grotesk', '@fontsource-variable/inter']

const LINE = '='.repeat(80)

/**
 * Returns one text with all licences. Throws if one cannot be found.
 * @param {Package[]} bundled The packages that Vite has listed.
 * @param {string[]} copied The names of the packages that are copied as files.
 * @param {string} node The licence of Node.js.
 */
export function collectLicences(bundled, copied, node) {
  const all = [...bundled, ...[...copied, ...STYLES].map(readPackage)]
  const texts = new Map(all.map((item) => [`${item.name} ${item.version}`, licenceOf(item)]))
  const sections = [...texts].sort(([a], [b]) => (a < b ? -1 : 1))
  sections.push([`Node.js ${process.versions.node}`, node])
  return [
    'Nuvra contains the software in this list. The licence of each follows below.',
    sections.map(([title]) => title).join('\n'),
    ...sections.map(([title, text]) => `${LINE}\n${title}\n${LINE}\n\n${text.trim()}`),
  ].join('\n\n')
}

/**
 * @param {string} name
 * @returns {Package}
 */
function readPackage(name) {
  const folder = join(root, 'node_modules', name)
  const { version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
  const file = readdirSync(folder).find((entry) => /^licen[cs]e/i.test(entry))
  return {
    name,
    version,
    identifier: license,
    ...(file && { text: readFileSync(join(folder, file), 'utf8') }),
  }
}

/** @param {Package} item */
function licenceOf({ name, identifier, text }) {
  if (text) return text
  if (identifier !== 'MIT') throw new SetupError(`The package ${name} has no file with its licence.`)
  const { author } = JSON.parse(readFileSync(join(root, 'node_modules', name, 'package.json'), 'utf8'))
  return `Copyright (c) ${author.name ?? author}\n\n${MIT}`
}

/** Looks where the archives from nodejs.org and the packages of Linux distributions have it. */
export function nodeLicence() {
  const folder = dirname(dirname(process.execPath))
  for (const place of ['.', 'share/doc/nodejs', 'share/doc/node']) {
    const file = join(folder, place, 'LICENSE')
    const text = existsSync(file) ? readFileSync(file, 'utf8') : ''
    if (text.startsWith('Node.js is licensed')) return text
  }
  throw new SetupError(`The licence of Node.js is missing: copy its file LICENSE to ${folder}.`)
}

/** For packages that name this licence but do not include its text. */
const MIT = `Permission is hereby granted, free of charge, to any person obtaining a copy
of this software and associated documentation files (the "Software"), to deal
in the Software without restriction, including without limitation the rights
to use, copy, modify, merge, publish, distribute, sublicense, and/or sell
copies of the Software, and to permit persons to whom the Software is
furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all
copies or substantial portions of the Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR
IMPLIED, INCLUDING BUT NOT LIMITED TO THE WARRANTIES OF MERCHANTABILITY,
FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE
AUTHORS OR COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER
LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR OTHERWISE, ARISING FROM,
OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE
SOFTWARE.`
