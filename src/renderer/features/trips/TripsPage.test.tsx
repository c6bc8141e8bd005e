/*
 * Tests the trips page as a user sees it, against a fake server that holds its answers back until
 * a test releases them. `open` fills that server, renders the page and waits for the cards. The
 * tests then act through labels and roles, call `answer` to let requests finish, and compare what
 * the server has stored. Holding the answers makes it possible to check what happens while a
 * change is still on its way.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { randomId } from '@/lib/randomId'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { TripsPage } from './TripsPage'

let server: ReturnType<typeof heldServer>
/**
 * Releases the held requests inside `act`, so that React has handled the answers before the next
 * expectation. Until a test calls this, its changes exist only on the page.
 */
const answer = () => act(() => server.answerAll())

// Each test starts with a new server, so no rows are carried over from the test before.
beforeEach(() => {
  server = heldServer('/api/trips/', 'trips')
})

/**
 * Shows the tab's history as a button, so that a test can go back and can see from the disabled
 * state whether there is anything to go back to.
 */
function Back() {
  const { canGoBack, goBack } = useTabs()
  return (
    <button disabled={!canGoBack} onClick={goBack}>
      Back
    </button>
  )
}

/**
 * Renders the page with the given rows and resolves once each has a card. `fields` changes the
 * page itself, for example `{ locked: true }`.
 */
async function open(rows: readonly Partial<WireRow>[], fields: Partial<Page> = {}) {
  const page = aPage(randomId('p'), 'trips', fields)
  // Rows are first created by title alone. Their other fields are filled in below, matched by
  // index, so the server has to keep the order of `rows`.
  server.add(...rows.map(({ title }) => String(title)))
  // Defaults for each row. They are assigned before the row's own fields, so a test can override
  // them.
  const always = { created_at: '2026-01-01T08:00:00', status: 'planning' }
  server.rows().forEach((row, index) => Object.assign(row, always, rows[index]))
  const space = aSpace('s', 'Home', [page])
  const screenOf = (shown: boolean) => (
    <main style={{ overflowY: 'auto' }}>
      <Back />
      {shown && <TripsPage page={page} space={space} />}
    </main>
  )
  const rendered = renderInWorkspace(screenOf(true), { spaces: [space] })
  // The page loads its rows through the held server, so without this answer no card would appear.
  await answer()
  await waitFor(() => expect(cards()).toHaveLength(rows.length))
  return rendered
}

const button = (name: string | RegExp) => screen.getByRole('button', { name })
const field = (name: string) => screen.getByRole('textbox', { name })
/**
 * Finds cards by the title their text begins with. A test that uses another title has to add it
 * here, or `open` waits for a card that is never counted.
 */
const cards = () => screen.queryAllByRole('button', { name: /^(Lisbon|Malmö|Porto)/ })
/**
 * One field of every row as the server holds it, in the server's order and under its wire name,
 * such as `start_date`.
 */
const stored = (field: string) => server.rows().map((row) => row[field])

test('adding a trip clears the search, and its name can be typed while the server creates it', async () => {
  const { user } = await open([{ title: 'Lisbon' }])
  // No title contains an "x", so the new trip could not be seen if the search stayed.
  await user.type(field('Search trips'), 'x')
  expect(screen.getByText('No trips match.')).toBeVisible()
  await user.click(button('New trip'))
  expect(field('Trip name')).toHaveFocus()
  await user.keyboard('Ma')
  // The server's answer arrives in the middle of the word. "Malmö" is stored whole only if the
  // field keeps its text and its focus through the change.
  await answer()
  await user.keyboard('lmö{Enter}')
  await answer()
  expect(stored('title')).toEqual(['Lisbon', 'Malmö'])
  expect(field('Search trips')).toHaveValue('')
  expect(cards()).toHaveLength(2)
})

test('typed text is saved when the page unmounts, without the question about example data', async () => {
  const { user, unmount } = await open([{ title: 'Lisbon', is_sample: true }])
  await user.click(button(/Lisbon/))
  await user.type(field('Destination'), 'Portugal')
  // There was no Enter and the field still has the focus, so the unmount itself has to save the
  // text.
  unmount()
  await answer()
  expect(stored('destination')).toEqual(['Portugal'])
})

test('text that is being typed stays when the server refuses the change before it', async () => {
  const { user } = await open([{ title: 'Lisbon' }])
  await user.click(button(/Lisbon/))
  // Enter sends the first change, "Lisbon in May". It is still unanswered while the second text is
  // typed.
  await user.type(field('Trip name'), ' in May{Enter}')
  await user.type(field('Trip name'), ' or June')
  // Refusing the first change must not put "Lisbon" back into the field. The next Enter then
  // stores both additions together.
  await act(async () => (await server.request('PATCH')).refuse())
  expect(field('Trip name')).toHaveValue('Lisbon in May or June')
  await user.keyboard('{Enter}')
  await answer()
  expect(stored('title')).toEqual(['Lisbon in May or June'])
})

// Each row names a section and the placeholder of its entry field, by which the test finds the
// field again after the switch to Notes and back.
test.each([
  ['Plan', "What's the plan?"],
  ['Places', 'A place you visited'],
  ['Packing', 'Something to pack'],
  ['Expenses', 'What was it?'],
])('a half-typed entry in %s is kept while another section is open', async (section, line) => {
  const { user } = await open([{ title: 'Lisbon' }])
  await user.click(button(/Lisbon/))
  const show = (name: string) => user.click(screen.getByRole('tab', { name }))
  await show(section)
  await user.type(screen.getByPlaceholderText(line), 'Tram to')
  await show('Notes')
  await show(section)
  expect(screen.getByPlaceholderText(line)).toHaveValue('Tram to')
})

test('quick changes to one list are all saved, and are undone one by one', async () => {
  const { user } = await open([{ title: 'Lisbon', packing: [{ id: 'p', title: 'Socks', done: false }] }])
  await user.click(button(/Lisbon/))
  await user.click(screen.getByRole('tab', { name: 'Packing' }))
  // Spaces around "Hat" are dropped and the last entry, a lone space, adds nothing. With Socks
  // that makes three items.
  await user.type(field('Packing item'), ' Hat {Enter}Tea{Enter} {Enter}')
  for (const name of ['Packed Socks', 'Packed Tea']) await user.click(screen.getByRole('checkbox', { name }))
  expect(screen.getByText('2 of 3 packed')).toBeVisible()
  await user.click(button('Untick all for the way home'))
  expect(screen.getByText('0 of 3 packed')).toBeVisible()
  // Two undos. The first takes back the unticking, so Socks and Tea are ticked again, and the
  // second takes back the tick on Tea. Only Socks stays ticked.
  await act(() => user.keyboard('{Control>}zz{/Control}'))
  await answer()
  expect(stored('packing')).toMatchObject([
    [
      { title: 'Socks', done: true },
      { title: 'Hat', done: false },
      { title: 'Tea', done: false },
    ],
  ])
})

test('items can be added to an example trip one after another, and stay when the question about examples is closed', async () => {
  const { user } = await open([{ title: 'Lisbon', is_sample: true }])
  await user.click(button(/Lisbon/))
  await user.click(screen.getByRole('tab', { name: 'Packing' }))
  await user.type(field('Packing item'), 'Hat{Enter}Tea{Enter}')
  expect(screen.getByText('0 of 2 packed')).toBeVisible()
  // The question appears once the click takes the focus out of the text field. Until then both
  // items are already shown on the page.
  await user.click(document.body)
  expect(await screen.findByRole('dialog', { name: 'These are example trips' })).toBeVisible()
  // Closing the question without an answer must not drop the items added before it.
  await user.keyboard('{Escape}')
  await answer()
  expect(stored('packing')).toMatchObject([[{ title: 'Hat' }, { title: 'Tea' }]])
})

test('a change to an example trip is applied after the question about examples, even while a text field has the focus', async () => {
  const { user } = await open([{ title: 'Lisbon', is_sample: true }])
  await user.click(button(/Lisbon/))
  await user.click(screen.getByRole('tab', { name: 'Packing' }))
  await user.type(field('Packing item'), 'Hat{Enter}')
  // `fireEvent` leaves the focus in the text field, as happens while a file is picked.
  fireEvent.click(screen.getByRole('checkbox'))
  // The tick is made before the question is answered and has to be stored afterwards, along with
  // the item it belongs to.
  await user.click(button('Keep them'))
  await answer()
  expect(stored('packing')).toMatchObject([[{ title: 'Hat', done: true }]])
})

test('Escape closes a trip and focuses its card', async () => {
  const { user } = await open([{ title: 'Lisbon' }])
  await user.click(button(/Lisbon/))
  await user.click(screen.getByRole('tab', { name: 'Packing' }))
  await user.keyboard('{Escape}')
  // The focus returns to the card the trip was opened from, so keyboard users keep their place in
  // the list. It may take a moment, hence the wait.
  await waitFor(() => expect(button(/Lisbon/)).toHaveFocus())
})

test('in one column, going back leads from a trip to the list', async () => {
  // A media query that never matches makes `useTwoColumns` return false, which gives the layout
  // with one column. It has to be in place before the page is rendered.
  const width = { matches: false, addEventListener: vi.fn(), removeEventListener: vi.fn() }
  vi.stubGlobal('matchMedia', () => width)
  const { user } = await open([{ title: 'Lisbon' }])
  expect(button('Back')).toBeDisabled()
  await user.click(button(/Lisbon/))
  // In one column the open trip's title becomes the heading of the page.
  expect(screen.getByRole('heading', { level: 1, name: 'Lisbon' })).toBeVisible()
  await user.click(button('Back'))
  expect(screen.queryByRole('textbox', { name: 'Trip name' })).toBeNull()
  // Going back has closed the trip and used up its step, so nothing is left to go back to.
  expect(button('Back')).toBeDisabled()
})

test('plan items are added to a day, renamed and ticked', async () => {
  const { user } = await open([{ title: 'Lisbon', start_date: '2026-05-11', end_date: '2026-05-12' }])
  await user.click(button(/Lisbon/))
  // The time is typed freely. The day shows it as "7:30 AM" and the server stores "07:30".
  await user.type(field('Time'), '7:30 am')
  await user.type(field('Plan item'), 'Flight{Enter}')
  // No day was chosen, so the item goes to the first day of the trip.
  const day = screen.getByRole('region', { name: 'Day 1 · May 11, 2026' })
  expect(within(day).getByText('7:30 AM')).toBeVisible()
  await user.clear(within(day).getByRole('textbox'))
  await user.type(within(day).getByRole('textbox'), 'Flight home{Enter}')
  await user.click(within(day).getByRole('checkbox', { name: 'Done' }))
  await answer()
  const item = { day: '2026-05-11', time: '07:30', title: 'Flight home', notes: '', done: true }
  expect(stored('itinerary')).toMatchObject([[item]])
  // The dates include the last day, so May 11 to 12 makes two days, and the second has no items.
  expect(within(screen.getByRole('region', { name: /^Day 2/ })).getByText('Nothing planned.')).toBeVisible()
})

test('the day chosen for the next plan item stays when the trip starts on another day, as long as it is part of the trip', async () => {
  const { user } = await open([{ title: 'Lisbon', start_date: '2026-05-11', end_date: '2026-05-13' }])
  await user.click(button(/Lisbon/))
  const begin = async (day: string) => {
    await user.click(button(/^From/))
    await user.click(button(day))
  }
  // No day has been chosen yet, so the preselected one follows the new start.
  await begin('12 May 2026')
  expect(button('Day, Day 1 · May 12, 2026')).toBeVisible()
  await user.click(button(/^Day, /))
  // Now May 12 is chosen by hand. With the start back on May 11 it is the second day of the trip,
  // and "Dinner" is still added to it.
  await user.click(button(/^Day 1/))
  await begin('11 May 2026')
  await user.type(field('Plan item'), 'Dinner{Enter}')
  // The trip now consists of May 13 alone. The chosen May 12 is no longer part of it, so the
  // choice falls back to day 1, while "Dinner" keeps its stored day.
  await begin('13 May 2026')
  expect(button('Day, Day 1 · May 13, 2026')).toBeVisible()
  await answer()
  expect(stored('itinerary')).toMatchObject([[{ title: 'Dinner', day: '2026-05-12' }]])
})

test('an import adds the trips of a file, and one undo removes them', async () => {
  const { user, container } = await open([{ title: 'Lisbon' }])
  const choose = async (content: string) => {
    const file = new File([content], 'trips.json', { type: 'application/json' })
    await user.upload(container.querySelector('input[accept*=json]') as HTMLInputElement, file)
  }
  // A single object is valid JSON but not a list, so the import is refused and adds nothing.
  await choose('{"title":"Malmö"}')
  expect(await screen.findByText('Could not import that file. Expected a list of trips.')).toBeVisible()
  await choose('[{"title":"Malmö"},{"title":"Porto"}]')
  await waitFor(() => expect(cards()).toHaveLength(3))
  await answer()
  expect(stored('title')).toEqual(['Lisbon', 'Malmö', 'Porto'])
  // One undo covers the whole import: both added trips go, and Lisbon, which was there before,
  // stays.
  fireEvent.keyDown(document.body, { key: 'z', ctrlKey: true })
  await answer()
  expect(stored('title')).toEqual(['Lisbon'])
})

test('in focus mode, plan and packing items can be ticked but nothing else can be changed', async () => {
  // Set before the page is rendered, so that it starts in focus mode.
  localStorage.setItem('nuvra:focus-mode', 'true')
  const item = { id: 'i', day: '', time: '', title: 'Flight', notes: '', done: false }
  const packing = [{ id: 'p', title: 'Socks', done: false }]
  const { user } = await open([{ title: 'Lisbon', itinerary: [item], packing }])
  await user.click(button(/Lisbon/))
  const isOpen = (part: HTMLElement) => part.closest('[inert]') === null
  // Lists the labels of the controls in the open trip that can still be used. It leaves out
  // everything inside an `inert` element, the tabs, and buttons that are hidden by class. An exact
  // match with one label thus proves that nothing else can be changed.
  const openParts = () =>
    [
      ...screen
        .getByRole('region', { name: 'Lisbon' })
        .querySelectorAll<HTMLElement>('input, textarea, button'),
    ]
      .filter((part) => isOpen(part) && !part.matches('[role=tab], .invisible'))
      .map((part) => part.getAttribute('aria-label'))
  await user.click(screen.getByRole('checkbox', { name: 'Done' }))
  expect(openParts()).toEqual(['Done'])
  await user.click(screen.getByRole('tab', { name: 'Packing' }))
  await user.click(screen.getByRole('checkbox', { name: 'Packed Socks' }))
  expect(openParts()).toEqual(['Packed Socks'])
  await answer()
  expect(server.rows()).toMatchObject([{ itinerary: [{ done: true }], packing: [{ done: true }] }])
})

test('deleting a trip asks first, and a trip on a locked page is read-only', async () => {
  const { user, unmount } = await open([{ title: 'Lisbon' }, { title: 'Malmö' }])
  await user.click(button(/Lisbon/))
  await user.click(button('Delete trip'))
  // The first click only opens the question. The trip is deleted by the button inside the dialog.
  await user.click(within(screen.getByRole('dialog', { name: 'Delete “Lisbon”?' })).getByText('Delete'))
  await answer()
  expect(stored('title')).toEqual(['Malmö'])
  expect(screen.getByText('Pick a trip to see its plan.')).toBeVisible()
  unmount()

  // The second half needs a server without the first half's rows, because `open` expects as many
  // cards as the rows it was given.
  server = heldServer('/api/trips/', 'trips')
  await open([{ title: 'Porto' }], { locked: true })
  await user.click(button(/Porto/))
  expect(button('New trip')).toBeDisabled()
  expect(field('Trip name').closest('[inert]')).not.toBeNull()
  await user.click(screen.getByRole('tab', { name: 'Notes' }))
  expect(field('Notes')).toHaveAttribute('readonly')
  // The notes are read-only but not `inert`, unlike the name. Their text can still be focused and
  // selected on a locked page.
  expect(field('Notes').closest('[inert]')).toBeNull()
})

test('the date pickers of a trip start the week on the same day as the rest of the app', async () => {
  const { user } = await open([{ title: 'Lisbon', start_date: '2026-05-04', end_date: '2026-05-08' }])
  await user.click(button(/Lisbon/))
  for (const name of [/^From,/, /^To \(last day\),/]) {
    await user.click(button(name))
    // The first match in the calendar is its first column if the week starts on Sunday or Monday,
    // so "Mon" must come before "Sun".
    expect(within(screen.getByRole('dialog')).getAllByText(/^(Sun|Mon)$/)[0]).toHaveTextContent('Mon')
    await user.keyboard('{Escape}')
  }
})
