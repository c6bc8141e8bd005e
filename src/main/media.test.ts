/*
 * Checks the library of picked audio files and the responses that deliver their bytes. The library
 * tests work through the request handlers and a fake shell, and look at the stored JSON file where
 * it matters. Calling `open` again on the same map file stands for a restart, because each
 * registration reads the file anew. The serving tests use a local server or call
 * `getAudioResponse` directly, with a small lookup function in place of the library.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { fakeShell } from '../../test/fakeShell.ts'
import { getAudioResponse, serveAudio } from './audio.ts'
import { registerMedia } from './media.ts'

/**
 * Ten bytes in which each digit equals its own offset, so a body shows directly which range was
 * sent.
 */
const BYTES = '0123456789'

function setUp() {
  const shell = fakeShell()
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-media-'))
  const file = (name: string) => {
    const path = join(folder, name)
    writeFileSync(path, BYTES)
    return path
  }
  const mapFile = join(folder, 'media.json')
  const open = () => registerMedia(shell, mapFile)
  // Sets what the fake file chooser returns and then picks; without paths it acts like a cancelled
  // dialog.
  const pick = async (media: ReturnType<typeof open>, ...paths: string[]) => {
    shell.chosen = paths
    return media.requests['media:pick']()
  }
  return { shell, file, mapFile, open, pick }
}

test('a picked file keeps its id, even after a restart', async () => {
  const { file, mapFile, open, pick } = setUp()
  const [rain, wind] = [file('Rain.mp3'), file('Wind.x.OGG')]
  const first = await pick(open(), rain, wind, rain)
  // Only the last extension is removed, whatever its case: "Wind.x.OGG" becomes "Wind.x".
  expect(first.map(({ name }) => name)).toEqual(['Rain', 'Wind.x', 'Rain'])
  // The same path twice in one choice must give one id, not two entries for one file.
  expect(first[2]).toEqual(first[0])
  // The id ends with a counter, which is 1 for the first file of a registration.
  expect(first[0]?.id).toMatch(/^m[0-9a-z]+1$/)
  expect(JSON.parse(readFileSync(mapFile, 'utf8'))).toEqual({
    [first[0]?.id ?? '']: rain,
    [first[1]?.id ?? '']: wind,
  })

  const later = open()
  // The id is found through the stored path, so the new registration does not create another one.
  expect(await pick(later, wind)).toEqual([first[1]])
  expect(await pick(later)).toEqual([])
})

test('a file that was deleted from the disk is listed as missing, and a forgotten one is not listed', async () => {
  const { file, open, pick } = setUp()
  const media = open()
  const paths = [file('a.mp3'), file('b.mp3')]
  const [a, b] = (await pick(media, ...paths)).map(({ id }) => id)
  // Deletes only the file on the disk. Its entry stays in the list, so the user can see what is
  // missing.
  rmSync(paths[0] ?? '')
  expect(await media.requests['media:list']()).toEqual([
    { id: a, name: 'a', missing: true },
    { id: b, name: 'b', missing: false },
  ])
  // Drops the number, the deleted file and the unknown id, but keeps order and duplicates: `b` was
  // asked for twice and comes back twice.
  expect(await media.requests['media:verify']([b, 7, a, 'x', b])).toEqual([b, b])
  expect(await media.requests['media:verify']('all')).toEqual([])
  const forget = media.requests['media:forget']
  // The calls run one after the other, so the second finds `b` already gone.
  expect([await forget(b), await forget(b), await forget(null)]).toEqual([true, false, false])
  // Forgetting removes the entry, never the user's file.
  expect(readFileSync(paths[1] ?? '', 'utf8')).toBe(BYTES)
  // Read from the disk again: only the entry of the missing file `a` is left, which shows that the
  // removal was saved.
  expect(await open().requests['media:list']()).toHaveLength(1)
})

test('skips invalid entries of the stored list, and treats a broken list as empty', async () => {
  const { mapFile, open } = setUp()
  writeFileSync(mapFile, '{"a": "/x.mp3", "b": 7}')
  expect(await open().requests['media:list']()).toEqual([{ id: 'a', name: 'x', missing: true }])
  // The list is read once per registration, so the new content needs another `open` to be seen.
  writeFileSync(mapFile, '{"a": ')
  expect(await open().requests['media:list']()).toEqual([])
})

// Both ends of a range are inclusive, so "0-0" is one byte. An end past the file is cut to the
// last offset, 9, while a start of 10 is already outside and gives 416 with only the size.
test.each([
  [undefined, 200, undefined, BYTES],
  ['bytes=2-', 206, 'bytes 2-9/10', '23456789'],
  ['bytes=0-0', 206, 'bytes 0-0/10', '0'],
  ['bytes=5-99', 206, 'bytes 5-9/10', '56789'],
  ['bytes=-3', 206, 'bytes 0-3/10', '0123'],
  ['lines=1-2', 206, 'bytes 0-9/10', BYTES],
  ['bytes=10-', 416, 'bytes */10', ''],
  ['bytes=5-4', 416, 'bytes */10', ''],
])('responds to the range "%s"', async (range, status, contentRange, body) => {
  // The upper-case extension also checks that the content type does not depend on case.
  const path = setUp().file('Rain.MP3')
  const server = await serveAudio((id) => (id === 'm1' ? path : undefined))
  const response = await fetch(`${server.base}m1`, range ? { headers: { range } } : {})
  expect(response.status).toBe(status)
  expect(response.headers.get('content-range') ?? undefined).toBe(contentRange)
  expect(await response.text()).toBe(body)
  if (body) {
    expect(response.headers.get('content-type')).toBe('audio/mpeg')
    expect(response.headers.get('content-length')).toBe(String(body.length))
  }
  server.close()
})

test('serves only picked files, and only to requests with the secret address', async () => {
  const path = setUp().file('a.wav')
  // "b" cannot be a port, so this address is not a valid URL.
  expect(getAudioResponse('nuvra-audio://a:b', undefined, () => path).status).toBe(400)
  // The id is decoded before the lookup: "a%20b" has to arrive as "a b".
  expect(
    getAudioResponse('nuvra-audio://a%20b', undefined, (id) => (id === 'a b' ? path : undefined)).status,
  ).toBe(200)
  // An id can be known while its file no longer exists, which must give 404 instead of an
  // exception.
  expect(getAudioResponse('nuvra-audio://gone', undefined, () => `${path}.gone`).status).toBe(404)
  const server = await serveAudio((id) => (id === 'm1' ? path : undefined))
  // `fetch` resolves ".." before it sends the request, so "../m1" arrives without the last folder
  // of the base address.
  const statuses = ['m2', '../m1', ''].map(async (id) => (await fetch(server.base + id)).status)
  expect(await Promise.all(statuses)).toEqual([404, 404, 404])
  // A path that starts with a slash replaces the whole path of the base, so a valid id alone is
  // not enough.
  expect((await fetch(new URL('/m1', server.base))).status).toBe(404)
  server.close()
})
