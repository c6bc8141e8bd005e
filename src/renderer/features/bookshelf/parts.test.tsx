/*
 * Tests how book covers are coloured, stored and shown, using real components and local storage
 * but a fake image decoder and encoder. The encoder returns the shared variable `picture`, so a
 * test changes what the next `storeCover` produces by assigning to it first. The last two tests
 * restrict the storage to check what happens when a cover does not fit.
 */
import { act, render } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { fillStorage, limitStorage } from '../../../../test/renderer/storage'
import { covers, storeCover } from './covers'
import { emptyBook, type Book } from './model'
import { BookCover, coverInk } from './parts'

/**
 * Must equal the prefix under which covers are stored, because one test writes such an entry
 * directly.
 */
const KEY = 'nuvra:book-cover:'
const FULL =
  'Not enough local storage for this cover. Remove a cover from another book, or use a smaller file.'
const book = emptyBook({ id: 'b1', title: 'abc', cover: true })
const image = new File(['x'], 'kiln.png', { type: 'image/png' })
/**
 * Null means that there is no img element, so the generated cover is showing.
 */
const shown = () => document.querySelector('img')?.getAttribute('src') ?? null
let picture: string

beforeEach(() => {
  // Tests reassign this, so it has to be set again before each one.
  picture = 'data:image/jpeg;base64,first'
  vi.stubGlobal('createImageBitmap', () =>
    Promise.resolve({ width: 1200, height: 1800, close: () => undefined }),
  )
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockImplementation(function (this: HTMLCanvasElement) {
    // The fake image of 1200 by 1800 has to be scaled to a third. The check sits in the encoder,
    // so it covers each picture that gets encoded.
    expect([this.width, this.height]).toEqual([400, 600])
    return picture
  })
})

// "abc" adds up to 97 + 2 × 98 + 3 × 99 = 590, whether it is title or author. Without text the sum
// stays 0, which picks the first colour, red.
test.each<[string, Partial<Book>, string]>([
  ['a title', { title: 'abc' }, 'blue'],
  ['only an author', { author: 'abc' }, 'blue'],
  ['no title or author', {}, 'red'],
  ['a chosen colour', { title: 'abc', color: 'grey' }, 'grey'],
  ['an unknown colour', { title: 'abc', color: 'mud' }, 'blue'],
])('a book with %s gets the right cover colour', (_name, fields, ink) => {
  expect(coverInk(emptyBook(fields))).toBe(`var(--icon-${ink})`)
})

test('a cover updates whenever its picture changes, even in another window', async () => {
  const { rerender, container } = render(<BookCover book={book} />)
  expect([shown(), container.textContent]).toEqual([null, 'abc'])
  await act(() => storeCover(() => 'b1', image))
  expect([shown(), container.textContent]).toEqual([picture, ''])
  picture = 'data:image/jpeg;base64,second'
  await act(() => storeCover(() => 'b1', image))
  expect(shown()).toBe(picture)

  act(() => covers.remove('b1'))
  expect(shown()).toBeNull()
  // Copying the book's cover onto itself brings the removed picture back.
  act(() => void covers.copy('b1', 'b1'))
  expect(shown()).toBe(picture)

  // Browsers send storage events only to other windows, so the test writes the entry and then
  // dispatches the event itself.
  localStorage.setItem(`${KEY}b1`, 'data:image/jpeg;base64,elsewhere')
  act(() => void dispatchEvent(new StorageEvent('storage', { key: `${KEY}b1` })))
  expect(shown()).toBe('data:image/jpeg;base64,elsewhere')
  rerender(<BookCover book={{ ...book, cover: false }} />)
  expect(shown()).toBeNull()
})

test('says why a cover cannot be stored, and keeps the previous one', async () => {
  await storeCover(() => 'b1', image)
  const text = new File(['x'], 'notes.txt', { type: 'text/plain' })
  await expect(storeCover(() => 'b1', text)).rejects.toThrow(
    'That file is not an image. Pick a JPG, PNG or WebP.',
  )
  picture += ', and larger'
  fillStorage()
  await expect(storeCover(() => 'b1', image)).rejects.toThrow(FULL)
  expect(covers.read('b1')).toBe('data:image/jpeg;base64,first')
})

test('covers leave room in local storage for other data, but a book that gets another id keeps its cover', async () => {
  await storeCover(() => 'b1', image)
  limitStorage(500_100)
  picture = `data:image/jpeg;base64,${'x'.repeat(1000)}`
  await expect(storeCover(() => 'b2', image)).rejects.toThrow(FULL)
  await expect(storeCover(() => 'b1', image)).rejects.toThrow(FULL)
  // A copy needs room for a second picture and fails, whereas a move gives up the old entry and
  // fits.
  expect(covers.copy('b1', 'b2')).toBe(false)
  expect(covers.move('b1', 'b2')).toBe(true)
  expect([covers.read('b1'), covers.read('b2')]).toEqual([null, 'data:image/jpeg;base64,first'])
})
