import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'vite'
import { expect, test } from 'vitest'
import { parts } from './build.js'
import { collectLicences } from './licences.js'
import { root } from './setup.js'

type Packages = Parameters<typeof collectLicences>[0]

test('the licences of all packages in the programs are collected', async () => {
  const results = await Promise.all(
    parts.map((part) => build({ ...part, build: { ...part.build, write: false, sourcemap: true } })),
  )
  const bundled: Packages = []
  const paths: string[] = []
  for (const { fileName, ...file } of results
    .flat()
    .flatMap((result) => ('output' in result ? result.output : []))) {
    const text = file.type === 'asset' ? String(file.source) : ''
    if (fileName.endsWith('license.json')) bundled.push(...(JSON.parse(text) as Packages))
    if (fileName.endsWith('.map')) paths.push(...(JSON.parse(text) as { sources: string[] }).sources)
  }
  // Source maps do not contain what style sheets import.
  const styles = join(root, 'src/renderer/styles')
  for (const name of readdirSync(styles)) {
    const imports = readFileSync(join(styles, name), 'utf8').matchAll(/(?:@import |url\()'([^.'][^']*)/g)
    for (const [, path] of imports) paths.push(`node_modules/${path}`)
  }
  const names = new Set(paths.flatMap((path) => /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(path)?.[1] ?? []))
  expect(names.size).toBeGreaterThan(50)

  const text = collectLicences(bundled, [], '')
  expect([...names].filter((name) => !text.includes(`\n${name} `))).toEqual([])
})
