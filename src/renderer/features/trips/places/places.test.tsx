/*
 * Checks the places of a trip through the rendered Trips page: adding, viewing and removing
 * photos, and when a removed photo leaves the device. Each test calls `open`, which fills the
 * server rows and the media map, renders the page and goes to the Places tab. Changes wait at the
 * held server until `answer` lets them through, so a test can look at the state before and after.
 * Assertions compare the rows on the server with the keys of the media map, where photo ids stand
 * beside "account/id" marks.
 */
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { randomId } from '@/lib/randomId'
import { heldServer, settle, type WireRow } from '../../../../../test/renderer/heldServer'
import { mediaStore } from '../../../../../test/renderer/mediaStore'
import { aPage, aSpace, renderPage } from '../../../../../test/renderer/render'
import { trips } from '../data'
import { TripsPage } from '../TripsPage'
import { newPlace } from './newPlace'
import { PhotoCleanup } from './PhotoCleanup'

// Today is 2026-05-13 in each row. With no end date the trip ends on its first day, so a trip of
// 2026-05-12 is already over and the place gets that day.
test.each([
  ['during the trip', '2026-05-11', '2026-05-15', '2026-05-13'],
  ['on the last day of the trip', '2026-05-11', '2026-05-13', '2026-05-13'],
  ['before the trip', '2026-05-14', '2026-05-15', '2026-05-14'],
  ['after the trip', '2026-05-11', '2026-05-12', '2026-05-11'],
  ['after a trip of one day', '2026-05-12', null, '2026-05-12'],
  ['to a trip without dates', null, null, ''],
])('a place that is added %s gets the right day', (_, startDate, endDate, day) => {
  expect(newPlace('Castle', { startDate, endDate }, '2026-05-13').visitedOn).toBe(day)
})

let server: ReturnType<typeof heldServer>
let storedMedia: Map<string, Blob>
let pageId: string

beforeEach(() => {
  // One test locks the page, so the flag must be cleared before the next one.
  locked = false
  storedMedia = mediaStore()
  server = heldServer('/api/trips/', 'trips')
})

const places = () => server.rows()[0]?.places as { name: string; media: string[] }[]
const answer = () => act(() => server.answerAll())

let locked = false

/** Opens the places of the first trip. All photos except "away" are on this device. */
async function open(...tripsPlaces: { name: string; media: string[] }[][]) {
  // The id is kept outside of this function because the last test reaches the trips through it.
  pageId = randomId('p')
  const page = aPage(pageId, 'trips', { locked })
  const space = aSpace('s', 'Home', [page])
  server.add(...tripsPlaces.map((_, index) => `Trip ${index}`))
  tripsPlaces.forEach((list, at) => {
    // Place ids start again at l0 in each trip, so they are unique within one trip only.
    const places = list.map((place, id) => ({ id: `l${id}`, ...place }))
    Object.assign(server.rows()[at] as WireRow, { places, status: 'done' })
    // The content of each file is its own id. "away" gets no file, as if the photo had been added
    // on another device.
    for (const id of places.flatMap(({ media }) => media))
      if (id !== 'away') storedMedia.set(id, new Blob([id]))
  })
  // The previous `fetch` must be kept before it is replaced: requests for trips are passed on to
  // it, while requests for spaces are answered at once with the one space.
  const toTrips = fetch
  vi.stubGlobal('fetch', (address: string, request: RequestInit) =>
    address.includes('/api/spaces/')
      ? Promise.resolve(new Response(JSON.stringify([space])))
      : toTrips(address, request),
  )
  const { user } = renderPage(<TripsPage page={page} space={space} />, { spaces: [space] })
  await answer()
  await user.click(await screen.findByRole('button', { name: /Trip 0/ }))
  await user.click(screen.getByRole('tab', { name: 'Places' }))
  return user
}

test('picked files are added to a place in their order, up to fifty', async () => {
  // 48 photos leave room for two, so the third file must be dropped. Videos are not scaled down,
  // so the stored files can be compared with the picked ones.
  const user = await open([{ name: 'Castle', media: Array.from({ length: 48 }, (_, id) => `m${id}`) }])
  const files = ['a', 'b', 'c'].map((name) => new File([name], name, { type: 'video/mp4' }))
  await user.upload(screen.getByLabelText('Add photos'), files)
  await waitFor(() => expect(screen.getAllByRole('button', { name: 'Open photo' })).toHaveLength(50))
  await answer()
  const added = places()[0]?.media.slice(48) ?? []
  expect(added).toHaveLength(2)
  expect(added.map((id) => storedMedia.get(id))).toEqual(files.slice(0, 2))
})

test('files that cannot be stored are not added, and a message says so', async () => {
  const user = await open([{ name: 'Castle', media: [] }])
  // `saveMedia` makes the id before it stores anything, so this error makes saving fail.
  vi.spyOn(crypto, 'randomUUID').mockImplementation(() => {
    throw new Error('full')
  })
  await user.upload(screen.getByLabelText('Add photos'), new File(['a'], 'a', { type: 'video/mp4' }))
  expect(await screen.findByText('Could not save those photos on this device.')).toBeVisible()
  expect(screen.queryByRole('button', { name: 'Open photo' })).toBeNull()
})

test('the viewer goes through the photos of all places and then starts again', async () => {
  const user = await open([
    { name: 'Castle', media: ['a', 'away'] },
    { name: '', media: ['b'] },
  ])
  const thumbs = await screen.findAllByRole('button', { name: 'Open photo' })
  // Two of the buttons found must stay in the document, one for each photo that is on this device.
  // The viewer still counts three.
  await waitFor(() => expect(thumbs.filter((thumb) => thumb.isConnected)).toHaveLength(2))
  await user.click(thumbs[0] as HTMLElement)
  const viewer = within(await screen.findByRole('dialog'))
  // The dialog is looked up anew each time. Its text joins the place name and the position without
  // a space.
  const shown = () => screen.getByRole('dialog').textContent
  const press = (key: string) => fireEvent.keyDown(screen.getByRole('dialog'), { key })
  expect(shown()).toContain('Castle1 / 3')
  press('ArrowRight')
  expect(shown()).toContain('Castle2 / 3Not on this device.')
  await user.click(viewer.getByRole('button', { name: 'Next photo' }))
  expect(shown()).toContain('Untitled place3 / 3')
  // Right leads from 3 to 1 and left back to 3. A viewer that stopped at the end would show 2 / 3
  // here.
  press('ArrowRight')
  press('ArrowLeft')
  expect(shown()).toContain('3 / 3')
})

test('a second Enter does not remove the photo that the first one has opened', async () => {
  const user = await open([{ name: 'Castle', media: ['a'] }])
  const thumb = await screen.findByRole('button', { name: 'Open photo' })
  act(() => thumb.focus())
  await user.keyboard('{Enter}')
  await screen.findByRole('dialog')
  // This key press goes to whatever has the focus in the open viewer, which must not be the button
  // that removes the photo.
  await user.keyboard('{Enter}')
  await answer()
  expect(places()[0]?.media).toEqual(['a'])
})

test('photos on a locked page can be opened, but not added or removed', async () => {
  // This must come before `open`, which builds the page with the flag.
  locked = true
  const user = await open([{ name: 'Castle', media: ['a'] }])
  await user.click(await screen.findByRole('button', { name: 'Open photo' }))
  expect(await screen.findByRole('dialog')).toHaveTextContent('Castle1 / 1')
  expect(screen.queryByRole('button', { name: 'Remove photo' })).toBeNull()
  expect(screen.queryByLabelText('Add photos')).toBeNull()
})

// `days` is the time since the removal, `left` the photos that remain, and `isAway` makes reading
// the Trips page fail. "own" is named nowhere else, "shared" also by the second trip, and "theirs"
// belongs to another account.
test.each<[when: string, days: number, left: string[], isAway?: boolean]>([
  ['while undo can restore it', 29, ['own', 'shared', 'theirs']],
  ['as long as another place shows it', 31, ['shared', 'theirs']],
  ['when a Trips page cannot be read', 31, ['own', 'shared', 'theirs'], true],
])('a removed photo stays %s', async (_, days, left, isAway = false) => {
  const user = await open(
    [{ name: 'Castle', media: ['own', 'shared', 'theirs'] }],
    [{ name: 'Copy', media: ['shared'] }],
  )
  // A key of this form marks the owner of a photo. `filterOwned` then leaves "theirs" out when
  // photos are marked or deleted.
  storedMedia.set('somebody else/theirs', new Blob())
  await user.click((await screen.findAllByRole('button', { name: 'Open photo' }))[0] as HTMLElement)
  for (const id of places()[0]?.media ?? []) {
    await user.click(await screen.findByRole('button', { name: 'Remove photo' }))
    await answer()
    // Removing a photo writes a mark for account u1 and keeps the file. "theirs" gets no such
    // mark, so there is nothing to wait for.
    await waitFor(() => expect(id === 'theirs' || storedMedia.has(`u1/${id}`)).toBe(true))
  }
  expect(places()[0]?.media).toEqual([])
  cleanup()

  // The marks hold the time of removal, so moving the clock makes them 29 or 31 days old.
  vi.setSystemTime(Date.now() + days * 24 * 60 * 60 * 1000)
  render(<PhotoCleanup />)
  await act(() => settle())
  // When one page cannot be read, `dropMedia` gives up before it deletes anything.
  if (isAway) await act(async () => (await server.request('GET')).refuse(404))
  await answer()
  await act(() => settle())
  // Keys with a slash are marks, not photos.
  expect([...storedMedia.keys()].filter((key) => !key.includes('/'))).toEqual(left)
})

test('the photos of a trip are deleted after the server has deleted the trip, unless another place shows them', async () => {
  // These photos have no owner mark, and such photos count as the account's own when they are
  // deleted.
  await open([{ name: 'Castle', media: ['own', 'shared'] }], [{ name: 'Copy', media: ['shared'] }])
  const [trip] = trips.page(pageId).rows()
  const remove = () => trips.page(pageId).delete.mutate(trip?.id ?? '', { onError: () => undefined })
  remove()
  await act(async () => (await server.request('DELETE')).refuse())
  await answer()
  // The server has refused the deletion, so the trip still needs both photos.
  expect([...storedMedia.keys()]).toEqual(['own', 'shared'])
  remove()
  await answer()
  // The photos go after the answer of the server, hence the wait. "shared" stays because the
  // second trip names it.
  await waitFor(() => expect([...storedMedia.keys()]).toEqual(['shared']))
})
