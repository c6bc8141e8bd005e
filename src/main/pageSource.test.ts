/*
 * Checks how the interface's files are read from a folder: what is added to the index, and which
 * paths are refused. The tests share one page source over a temporary folder, with a file outside
 * the page folder that must stay unreachable.
 */
import { mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { createPageSource } from './pageSource.ts'

const folder = mkdtempSync(join(tmpdir(), 'nuvra-page-'))
mkdirSync(join(folder, 'page', 'assets'), { recursive: true })
writeFileSync(join(folder, 'secret.txt'), 'secret')
writeFileSync(join(folder, 'page', 'index.html'), '<html><head lang="en"><title>N</title></head></html>')
writeFileSync(join(folder, 'page', 'assets', 'a b.js'), 'x')
// A link inside the page folder whose target lies outside it: the path looks harmless until it is
// resolved.
symlinkSync(join(folder, 'secret.txt'), join(folder, 'page', 'link.txt'))

const source = createPageSource({
  folder: join(folder, 'page'),
  apiBase: () => 'https://api.test:8443/base',
  audioBase: 'http://127.0.0.1:5/token/',
})

test("the index contains the server's address, and a content policy that allows only known sources", async () => {
  // The query and the fragment are cut off first, so this address counts as "/" and gives the
  // index.
  const file = await source.read('/?x#/home', { scripts: ['/bridge.js'], connect: ['ws://127.0.0.1:6'] })
  const html = file && 'body' in file ? String(file.body) : ''
  // Double quotes inside the policy would be escaped, so the next one ends the attribute.
  const policy = /Content-Security-Policy" content="([^"]*)"/.exec(html)?.[1]
  // Sources are origins, without a path: "/base" and "/token/" do not appear here.
  expect(policy?.split('; ')).toEqual([
    "default-src 'self'",
    "script-src 'self'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    "img-src 'self' data: blob:",
    "media-src 'self' nuvra-audio: blob: http://127.0.0.1:5",
    "connect-src 'self' https://api.test:8443 ws://127.0.0.1:6",
  ])
  expect(html).toContain('<meta name="nuvra-api" content="https://api.test:8443/base" />')
  // The bridge script goes directly after the opening head tag, even when that tag has attributes.
  expect(html.indexOf('<script defer src="/bridge.js">')).toBeLessThan(html.indexOf('<title>'))
})

// The folder "/assets" has no known file type, "/%" cannot be decoded, and the others either do
// not exist or resolve to a place outside the page folder.
test.each([
  ['/assets/a%20b.js?v=1', true],
  ['/assets', false],
  ['/nothing.js', false],
  ['/../secret.txt', false],
  ['/%2e%2e%2fsecret.txt', false],
  ['/link.txt', false],
  ['/%', false],
])('serves %s: %s', async (path, isServed) => {
  expect((await source.read(path)) !== null).toBe(isServed)
})
