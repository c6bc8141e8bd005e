/*
 * Drives the shared state and actions of a page with rows through a minimal tasks page, against a
 * server that holds each request until the test answers or refuses it. A test loads the page,
 * makes a change through `rows` or the keyboard, and compares the titles on screen with those the
 * server has stored. The two differ while a request is open, because a change shows on screen
 * before the server confirms it. Both `server` and `rows` are shared by all helpers: the first is
 * replaced before each test, the second whenever the page commits a render. Anything about stored
 * rows must therefore be checked after the requests were answered.
 */
import { act, fireEvent, renderHook, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { tasks } from '@/features/tasks/data'
import { duplicateOf, emptyTask, TASK_QUERY, type Task } from '@/features/tasks/model'
import { randomId } from '@/lib/randomId'
import { discardRefused, retryRefused, useRefused } from '@/workspace/records/sending/refused'
import { stageHandoff } from '@/workspace/revealBus'
import type { Page } from '@/workspace/types'
import { heldServer, settle } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { RowsBody, RowsPageFrame } from './RowsPageFrame'
import { useRowGestures } from './rows/useRowGestures'
import { useRowView } from './rows/useRowView'
import { useRowsPage, type RowsPage } from './useRowsPage'

let server: ReturnType<typeof heldServer>
/**
 * The result of the hook from the latest commit. Read it again after each change, since functions
 * kept from an earlier render see the state of that render.
 */
let rows: RowsPage<Task>

/**
 * Sorts by title on top of `inPlace`, so that a test can tell a frozen order from a sorted one.
 * The text field is focused when a row opens but is not connected to the row: what is typed there
 * never becomes a title.
 */
function Tasks({ page }: { page: Page }) {
  const current = useRowsPage<Task>({
    page,
    records: tasks,
    titleOf: ({ title }) => title,
    file: {
      write: (all) => all.map(({ title }) => title).join('\n'),
      // Each line of the text is the title of one row. The text "nonsense" stands for a file that
      // cannot be read; the message of the error is what the dialog later shows.
      read(text) {
        if (text === 'nonsense') throw new Error('That file has no title column.')
        // Splitting an empty text would give one empty line and thus a row without a title, so an
        // empty file is handled separately and gives no rows.
        const read = text ? text.split('\n').map((title) => emptyTask({ title })) : []
        return {
          count: read.length,
          warnings: ['2 dates could not be read.'],
          // The "+" decides between adding to the page and replacing it, and stays part of the
          // first title: "+X" adds a row that is called "+X".
          mergeInto: (page) => (text.startsWith('+') ? [...page, ...read] : read),
        }
      },
    },
  })
  const view = useRowView({ rows: current, query: TASK_QUERY })
  useRowGestures({ rows: current, view, createRow: emptyTask, copyRow: duplicateOf, confirmDelete: false })
  return (
    <div
      ref={() => {
        // Assigned when React attaches the ref, which is part of the commit, so tests don't get
        // the result of a render that was thrown away.
        rows = current
      }}
    >
      <RowsPageFrame rows={current} space={aSpace('s', 'Home')}>
        <RowsBody rows={current} skeleton="Loading" empty="No tasks">
          <ul>
            {current
              .inPlace([...current.all].sort((a, b) => a.title.localeCompare(b.title)))
              .map(({ id, title }) => (
                <li key={id}>{title}</li>
              ))}
          </ul>
          <p>Open: {current.panelRow?.title ?? 'none'}</p>
          {current.panelRow && <input key={current.panelRow.id} aria-label="First field" autoFocus />}
        </RowsBody>
      </RowsPageFrame>
    </div>
  )
}

/**
 * Hidden items count too, because an open dialog can hide the rest of the page from queries by
 * role. The order is the one on screen, whereas `storedTitles` has the order of the server.
 */
const visibleTitles = () =>
  screen.queryAllByRole('listitem', { hidden: true }).map(({ textContent }) => textContent)
const storedTitles = () => server.rows().map(({ title }) => title)
/**
 * Looks for the title that the page has at this moment, so a renamed row must be looked up by its
 * new title. Gives an empty id if there is none, and the first row if several have the title.
 */
const idOf = (title: string) => rows.all.find((row) => row.title === title)?.id ?? ''
/**
 * Makes a change and lets its effects settle, but leaves the requests open. This is what lets a
 * test act between a change and its answer. A promise returned by `change` is not awaited.
 */
const run = (change: () => void) =>
  act(async () => {
    change()
    await settle()
  })
/**
 * Kept apart from `press` for steps that are passed to `run` or `all`, which do the waiting
 * themselves.
 */
const fireKey = (key: string) => fireEvent.keyDown(document.body, { key, ctrlKey: true })
const press = (key: string) => run(() => fireKey(key))
const answerAll = () =>
  act(async () => {
    await server.answerAll()
    await settle()
  })

/**
 * The random page id keeps state that belongs to a page id, such as the selected row, from leaking
 * into the next test.
 */
function renderPage(fields: Partial<Page> = {}) {
  const page = aPage(randomId('p'), 'tasks', { name: 'Client work', ...fields })
  return { page, ...renderInWorkspace(<Tasks page={page} />, { spaces: [aSpace('s', 'Home', [page])] }) }
}

/**
 * The rows must be on the server before the page is rendered, since the answer to the first
 * request is what fills the page.
 */
async function open(titles: string[], fields: Partial<Page> = {}) {
  server.add(...titles)
  const rendered = renderPage(fields)
  await answerAll()
  return rendered
}

/**
 * Opens the menu and leaves it open, so the caller either chooses an entry or closes it. Disabled
 * entries get " (off)", which means that a bare label in the result belongs to an entry that can
 * be chosen.
 */
async function menu({ user }: ReturnType<typeof renderPage>) {
  await user.click(screen.getByRole('button', { name: 'Page details for Client work' }))
  return within(await screen.findByRole('menu'))
    .getAllByRole('menuitem')
    .map((item) => `${item.textContent}${item.hasAttribute('data-disabled') ? ' (off)' : ''}`)
}

/**
 * Finds the file input by its `accept` attribute and uploads directly to it, without the menu
 * entry.
 */
async function chooseFile(rendered: ReturnType<typeof renderPage>, content: BlobPart) {
  const file = new File([content], 'tasks.csv')
  const input = rendered.container.querySelector('input[accept="text/csv,.csv"]')
  await rendered.user.upload(input as HTMLInputElement, file)
  // Nothing is changed here; the empty run gives the page time to read the file and to react to
  // it.
  await run(() => undefined)
}

beforeEach(() => {
  server = heldServer('/api/tasks/', 'tasks')
})

describe('a page whose rows are not loaded', () => {
  test('ignores edits, offers no import, and adds a row from another page once its own are loaded', async () => {
    server.add('A')
    const rendered = renderPage()
    expect(screen.getByText('Loading')).toBeVisible()
    // Arrives while the rows are loading and has to survive the failed request below, because a
    // page can add a row only once its own rows are there.
    stageHandoff(rendered.page.id, { title: 'Sent' })
    // The change must not even start: `expect.unreachable` fails if it is called.
    await run(() => rows.edit('add task', () => expect.unreachable()))
    await press('z')
    expect(await menu(rendered)).not.toContain('Import from CSV')
    await rendered.user.keyboard('{Escape}')

    // Refuses the first load, which takes the page from "loading" to "failed" and brings up the
    // button for another attempt.
    await act(async () => (await server.request('GET')).refuse())
    await rendered.user.click(await screen.findByRole('button', { name: 'Try again' }))
    await answerAll()
    expect(visibleTitles()).toEqual(['A', 'Sent'])
    expect(screen.getByText('Open: Sent')).toBeVisible()
    // The row from the other page has an undo entry like one that was added here.
    expect(await menu(rendered)).toEqual(expect.arrayContaining(['Undo add task', 'Import from CSV']))
  })
})

describe('an edit', () => {
  test('can be undone and redone by keyboard, but not while a dialog is open', async () => {
    await open(['A', 'B'])
    await run(() => rows.remove(idOf('A'), { ask: false }))
    await answerAll()
    expect(storedTitles()).toEqual(['B'])
    // The question has no effect of its own. It is there to cover the page, so that the next key
    // press is ignored.
    await run(() => rows.ask({ title: 'Sure?', confirmLabel: 'Yes', onConfirm: () => undefined }))
    await press('z')
    expect(visibleTitles()).toEqual(['B'])
    await run(() => fireEvent.click(screen.getByRole('button', { name: 'Cancel' })))
    // Keys reach the page again only when the dialog is gone, so undoing right after the click
    // could come too early.
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
    await press('z')
    expect(visibleTitles()).toEqual(['A', 'B'])
    await press('y')
    await answerAll()
    expect(storedTitles()).toEqual(['B'])
  })

  // Covers both orders of events: the refusal is known when the user presses undo, or it arrives
  // for an edit that is undone already. Neither may leave an entry in the list of refused changes.
  test.each([true, false])(
    'that the server refuses needs no decision once it is undone (refused before the undo: %s)',
    async (refusedFirst) => {
      await open(['A'])
      const { result: refused } = renderHook(useRefused)
      await run(() => rows.patch(idOf('A'), { title: 'B' }))
      const refuse = () => act(async () => (await server.request('PATCH')).refuse())
      if (refusedFirst) {
        await refuse()
        await answerAll()
        // The refusal has put the old title back, and one change waits for a decision. The undo
        // that follows counts as that decision.
        expect([visibleTitles(), refused.current.length]).toEqual([['A'], 1])
      }
      await press('z')
      if (!refusedFirst) await refuse()
      await answerAll()
      expect([visibleTitles(), refused.current.length]).toEqual([['A'], 0])
      // Redo sends the edit again.
      await press('y')
      await answerAll()
      expect([visibleTitles(), storedTitles()]).toEqual([['B'], ['B']])
    },
  )

  describe('combined with one that the server refuses', () => {
    // The last row in the page's own order, which is the new one after `add`. Looked up when a
    // step runs, because the tables below are built before any page exists.
    const last = () => rows.all.at(-1) as Task
    const rename = (title: string) => () => rows.patch(last().id, { title })
    const add = () => rows.add(emptyTask(), { panel: true })
    const remove = () => rows.remove(last().id, { ask: false })
    // Calls the mutation directly, since `moveItem` offers nothing unless the workspace has
    // another page of this type.
    const move = () =>
      rows.edit('move task', () => tasks.page(rows.page.id).move.mutate({ row: last(), toPageId: 'other' }))
    // Refuses one request with this method and answers the others, so the next step starts without
    // open requests.
    const refuse = async (method: string) => {
      await act(() => server.answerUntil(method))
      await act(async () => (await server.request(method)).refuse())
      await answerAll()
    }
    // Finishes each step, including its requests, before the next one. Steps that should overlap
    // are passed to `run` instead.
    const all = async (...steps: readonly (() => unknown)[]) => {
      for (const step of steps) {
        await run(step)
        await answerAll()
      }
    }
    const [undo, redo] = [() => fireKey('z'), () => fireKey('y')]
    // Runs after the outer `beforeEach` and replaces its server. Row A is added through the page,
    // not on the server, so its creation is part of the undo history as well.
    beforeEach(async () => {
      server = heldServer('/api/tasks/', 'tasks', true)
      await open([])
      await all(() => rows.add(emptyTask({ title: 'A' })))
    })

    // The last column lists the titles on screen after the first and the second redo. For a
    // deletion or a move, the new title comes back first and the refused change second, although
    // it was made first: ["Second"], then an empty page.
    test.each([
      ['rename', rename('First'), 'PATCH', [['Second'], ['Second']]],
      [
        'new row',
        add,
        'POST',
        [
          ['', 'A'],
          ['A', 'Second'],
        ],
      ],
      ['deletion', remove, 'DELETE', [['Second'], []]],
      ['move', move, 'POST', [['Second'], []]],
    ] as const)('can be redone after a refused %s', async (_, change, method, redone) => {
      await run(change)
      await refuse(method)
      await all(rename('Second'), undo, undo)
      for (const titles of redone) {
        await all(redo)
        expect(visibleTitles()).toEqual(titles)
      }
    })

    // The steps leave two changes of one row to be undone or redone. For the deleted row, the
    // first undo restores it as "Second" and the next one gives it back the title "A", so "A" is
    // what must be stored in the end.
    test.each([
      ['a rename after another one', [rename('First'), rename('Second'), undo, undo], redo, ['Second']],
      ['the title of a new row', [add, rename('Second'), undo, undo], redo, ['A', 'Second']],
      ['the title of a deleted row', [rename('Second'), remove], undo, ['A']],
      ['the title of a moved row', [rename('Second'), move, undo, undo], redo, ['Second']],
    ] as const)('is saved with it after a retry: %s', async (_, steps, step, titles) => {
      await all(...steps)
      // Runs the step twice without an answer in between, so the second change is made while the
      // request of the first is still open. Refusing that request must not lose the second change
      // when the user retries.
      await run(step)
      await run(step)
      await refuse('PUT')
      await run(retryRefused)
      await answerAll()
      expect(storedTitles()).toEqual(titles)
    })

    test('can be redone after the refused creation of its row, even if the row had been moved away', async () => {
      // None of the three requests is answered before the next step, so the row is renamed and
      // moved while its creation is still open.
      for (const step of [add, rename('Second'), move]) await run(step)
      await act(async () => {
        await (await server.request('POST')).refuse()
      })
      await run(undo)
      // Together with the undo above, three undos take back all three steps. Two redos then bring
      // back the row and its title but not the move, which is why the row ends up on this page.
      await all(undo, undo, redo, redo)
      expect(storedTitles()).toEqual(['A', 'Second'])
    })

    test('is redone before its row moves away again', async () => {
      await run(rename('First'))
      await refuse('PATCH')
      await all(move, undo, undo, redo, redo)
      // The row has left this page but is still on the server, with the title that was refused at
      // first. Moving it before redoing the title would have lost "First".
      expect([visibleTitles(), storedTitles()]).toEqual([[], ['First']])
    })

    test.each([
      ['a retry', [retryRefused]],
      ['undo and redo', [undo, redo]],
    ])('waits until the user has decided about its refused row: %s', async (_, decision) => {
      await all(add, rename('Second'), undo, undo)
      await run(redo)
      await refuse('PUT')
      // The first redo comes too early: the row that it would rename has just been refused. It
      // must not use up the entry, because the last redo, after the decision, has to bring back
      // the title.
      await all(redo, ...decision, redo)
      expect(storedTitles()).toEqual(['A', 'Second'])
    })
  })

  test('that the server refused cannot be undone once the user has discarded it', async () => {
    await open(['A'])
    // Has a label of its own, so the check at the end can tell this entry from that of the refused
    // edit, which has the default label.
    await run(() => rows.patch(idOf('A'), { title: 'B' }, 'rename task'))
    await answerAll()
    await run(() => rows.patch(idOf('B'), { title: 'C' }))
    await act(async () => (await server.request('PATCH')).refuse())
    await answerAll()
    act(discardRefused)
    expect([visibleTitles(), rows.history.undoLabel]).toEqual([['B'], 'rename task'])
  })

  // With POST, the title is entered while the creation is open and the creation is refused. With
  // PATCH, the row is stored first and its title is refused.
  test.each(['POST', 'PATCH'])('keeps its new row although the first %s was refused', async (method) => {
    await open([])
    await run(() => rows.add(emptyTask(), { panel: true }))
    if (method === 'PATCH') await answerAll()
    await run(() => rows.patch(idOf(''), { title: 'A' }))
    await act(async () => (await server.request(method)).refuse())
    await answerAll()
    // The refusal has emptied the title on screen, and closing the panel deletes new rows in which
    // nothing was entered. A refused title has to count as entered, or the retry would have no row
    // to change.
    if (method === 'PATCH') await run(() => rows.closePanel())
    await run(retryRefused)
    await answerAll()
    await run(() => rows.closePanel())
    await answerAll()
    expect([visibleTitles(), storedTitles()]).toEqual([['A'], ['A']])
  })

  test('is ignored on a locked page, which explains why it does not add a row from another page', async () => {
    const rendered = await open(['A'], { locked: true })
    await run(() => rows.patch(idOf('A'), { title: 'B' }))
    expect(visibleTitles()).toEqual(['A'])
    await run(() => stageHandoff(rendered.page.id, { title: 'Sent' }))
    expect(screen.getByRole('dialog', { name: 'This page is locked' })).toHaveTextContent(
      '“Sent” was not added.',
    )
    // No request is waiting, so neither the edit nor the row from the other page was sent.
    expect(server.open()).toEqual([])
  })

  test('with `keepOrder` leaves all rows in their places until the next edit without it', async () => {
    await open(['A', 'B', 'C'])
    const rename = (from: string, to: string, keepOrder: boolean) =>
      run(() => {
        // `keepOrder` merely keeps an edit from releasing the frozen order. Without freezing
        // first, "Z" would be sorted to the end at once.
        if (keepOrder) rows.freeze(rows.all)
        rows.patch(idOf(from), { title: to }, 'edit task', { keepOrder })
      })
    await rename('A', 'Z', true)
    expect(visibleTitles()).toEqual(['Z', 'B', 'C'])
    await run(() => rows.add(emptyTask({ title: 'AA' }), { keepOrder: true }))
    await answerAll()
    expect(visibleTitles()).toEqual(['Z', 'B', 'C', 'AA'])
    // This edit releases the order, so the rows that were held in place are sorted again: AA, BB,
    // C, Z.
    await rename('B', 'BB', false)
    expect(visibleTitles()).toEqual(['AA', 'BB', 'C', 'Z'])
  })

  test('with `keepOrder` leaves all rows in their places only until the next day', async () => {
    await open(['A', 'B'])
    await run(() => {
      rows.freeze(rows.all)
      rows.patch(idOf('A'), { title: 'Z' }, 'edit task', { keepOrder: true })
    })
    expect(visibleTitles()).toEqual(['Z', 'B'])
    // Only `Date` is replaced, so promises and timers work as usual. The clock moves ahead by 24
    // hours, which is another day at whatever time the test runs.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 24 * 3_600_000 })
    try {
      // Moving the clock causes no render by itself; the page notices the new day when its window
      // gets the focus.
      act(() => void dispatchEvent(new Event('focus')))
      expect(visibleTitles()).toEqual(['B', 'Z'])
    } finally {
      vi.useRealTimers()
    }
  })
})

describe('example rows', () => {
  const filled = async () => {
    server.add('A', 'B')
    // Marks all rows as examples except one called "Own", which a test can add before it calls
    // `filled`.
    for (const row of server.rows()) row['is_sample'] = row['title'] !== 'Own'
    const rendered = renderPage()
    await answerAll()
    return rendered
  }
  const examples = async () => {
    const rendered = await filled()
    await run(() => rows.patch(idOf('A'), { title: 'First' }))
    // The row is still called "A" here, because the first change is waiting for the answer to the
    // question.
    await run(() => rows.patch(idOf('A'), { title: 'Second' }))
    expect(visibleTitles()).toEqual(['A', 'B'])
    expect(screen.getByRole('dialog', { name: 'These are example tasks' })).toBeVisible()
    return rendered
  }

  test('raise no question when a field is left unchanged', async () => {
    await filled()
    await run(() => rows.patch(idOf('A'), { title: 'A' }))
    // The same for fields that are computed from the row: the result counts, not the form in which
    // it was passed.
    await run(() => rows.patch(idOf('A'), ({ title }) => ({ title })))
    expect(screen.queryByRole('dialog')).toBeNull()
    expect(rows.history.canUndo).toBe(false)
  })

  test('stay on the page next to the changed row, and the question is not asked again', async () => {
    const { user } = await examples()
    await user.click(screen.getByRole('button', { name: 'Keep them' }))
    await answerAll()
    expect(visibleTitles()).toEqual(['B', 'Second'])
    await run(() => rows.patch(idOf('B'), { title: 'C' }))
    expect(visibleTitles()).toEqual(['C', 'Second'])
  })

  test('are cleared instead of changed, and undo restores them without a question', async () => {
    const { user } = await examples()
    await user.click(screen.getByRole('button', { name: 'Clear and start fresh' }))
    await answerAll()
    // Clearing the examples also drops the waiting change, as its row no longer exists.
    expect([visibleTitles(), storedTitles()]).toEqual([[], []])
    await press('z')
    expect(visibleTitles()).toEqual(['A', 'B'])
    expect(screen.queryByRole('dialog')).toBeNull()
  })

  test('can be cleared without losing the new row that raised the question', async () => {
    const { user } = await filled()
    await run(() => rows.add(emptyTask({ title: 'New' }), { panel: true }))
    await user.click(screen.getByRole('button', { name: 'Clear and start fresh' }))
    await answerAll()
    expect(visibleTitles()).toEqual(['New'])
    expect(screen.getByText('Open: New')).toBeVisible()
  })

  test('can be cleared without losing the file that is being imported', async () => {
    const rendered = await filled()
    // A file that begins with "+" is added to the rows of the page, which is empty by then.
    await chooseFile(rendered, '+X')
    await rendered.user.click(await screen.findByRole('button', { name: 'Clear and start fresh' }))
    await answerAll()
    // The file is merged into the rows that are there after the answer. Using those from the time
    // when it was chosen would bring back A and B.
    expect(visibleTitles()).toEqual(['+X'])
  })

  test.each([
    ['Clear and start fresh', ['Sent']],
    ['Close', ['A', 'B', 'Sent']],
  ])('never block a row from another page (answer: %s)', async (answer, expected) => {
    const { page, user } = await filled()
    await run(() => stageHandoff(page.id, { title: 'Sent' }))
    await user.click(await screen.findByRole('button', { name: answer }))
    await answerAll()
    expect(visibleTitles()).toEqual(expected)
  })

  test('are changed once the user keeps them, and not at all when the question is closed', async () => {
    const { user } = await filled()
    const make = vi.fn(() => ({ title: 'C' }))
    const onApply = vi.fn()
    const change = () => run(() => rows.patch(idOf('A'), make, undefined, { onApply }))
    await change()
    await user.keyboard('{Escape}')
    expect([visibleTitles(), onApply.mock.calls.length]).toEqual([['A', 'B'], 0])
    // Calls made so far don't count: the fields were already worked out to see whether they change
    // anything, even though the question was then closed.
    make.mockClear()
    await change()
    await user.click(screen.getByRole('button', { name: 'Keep them' }))
    await answerAll()
    // The function ran once for both the check and the change itself, and `onApply` waited for the
    // answer.
    expect([visibleTitles(), onApply.mock.calls.length, make.mock.calls.length]).toEqual([['B', 'C'], 1, 1])
  })

  test('raise a question that is not answered by a space in a typed title', async () => {
    const { user } = await filled()
    await run(() => rows.add(emptyTask(), { panel: true }))
    await user.keyboard('Shopping list')
    expect(screen.getByRole('dialog', { name: 'These are example tasks' })).toBeVisible()
    fireEvent.click(screen.getByRole('button', { name: 'Keep them' }))
    await answerAll()
    // The text went to the focused field, which this test page doesn't connect to the title, so
    // the title is empty. What matters is that the space did not press a button of the question.
    expect(visibleTitles()).toEqual(['', 'A', 'B'])
  })

  test.each([
    ['Keep them', '', 'Buy milk'],
    ['Clear and start fresh', '', 'Buy milk'],
    // A row with a title gets no typed text, since its first field is not the title.
    ['Keep them', 'Sent', ''],
  ])(
    'raise a question that loses no text typed for a new row ("%s", title: "%s")',
    async (answer, title, written) => {
      const { user } = await filled()
      const add = () => run(() => rows.add(emptyTask({ title }), { panel: true }))
      await add()
      // Closing the question gives up both the row and the typed text, which must not turn up in
      // the next new row.
      await user.keyboard('Given up{Escape}')
      await add()
      // Corrections count too: "Buy mikl" loses two letters and becomes "Buy mi", then "lk" makes
      // it "Buy milk".
      await user.keyboard('Buy mikl{Backspace>2/}lk')
      await user.click(screen.getByRole('button', { name: answer }))
      expect(screen.getByLabelText('First field')).toHaveValue(written)
    },
  )

  test('are cleared from the page menu after one question, and the user’s own rows stay', async () => {
    // With one row of the user's own, edits no longer raise the question about examples, but the
    // menu still offers to clear the remaining ones.
    server.add('Own')
    const rendered = await filled()
    expect(await menu(rendered)).toContain('Clear example data')
    await rendered.user.click(screen.getByRole('menuitem', { name: 'Clear example data' }))
    await rendered.user.click(await screen.findByRole('button', { name: 'Clear' }))
    await answerAll()
    expect([visibleTitles(), storedTitles()]).toEqual([['Own'], ['Own']])
    expect(screen.queryByRole('dialog')).toBeNull()
    expect(await menu(rendered)).not.toContain('Clear example data')
  })

  test('raise the question again if it was closed without an answer', async () => {
    const { user } = await examples()
    await user.keyboard('{Escape}')
    await run(() => rows.patch(idOf('B'), { title: 'C' }))
    expect(visibleTitles()).toEqual(['A', 'B'])
    expect(screen.getByRole('dialog', { name: 'These are example tasks' })).toBeVisible()
  })
})

describe('an import', () => {
  const replace = async (rendered: ReturnType<typeof renderPage>) =>
    rendered.user.click(await screen.findByRole('button', { name: 'Replace' }))

  test('asks for confirmation only before it deletes the user’s own rows', async () => {
    const rendered = await open(['A', 'B'])
    await chooseFile(rendered, 'X')
    expect(await screen.findByRole('dialog', { name: 'Replace what is on this page?' })).toHaveTextContent(
      '2 tasks that are not in this file will be removed. Undo brings them back until you close Nuvra.',
    )
    await rendered.user.click(screen.getByRole('button', { name: 'Cancel' }))
    // Cancelling leaves nothing behind: no changed row, no request and no undo entry.
    expect([visibleTitles(), server.open(), rows.history.undoLabel]).toEqual([['A', 'B'], [], null])
    await chooseFile(rendered, '+X')
    expect(screen.queryByRole('dialog')).toBeNull()
    await answerAll()
    expect(visibleTitles()).toEqual(['+X', 'A', 'B'])
  })

  test('reports success once the server has confirmed it, and can be undone', async () => {
    const rendered = await open(['A'])
    // Added after the page was loaded, so the page doesn't know this row. The import may replace
    // only A, which is also why the message below counts 1.
    server.add('from another window')
    await chooseFile(rendered, 'X')
    await replace(rendered)
    expect(screen.queryByRole('status')).toBeNull()
    await answerAll()
    expect(screen.getByRole('status')).toHaveTextContent(
      'Imported 1 task. 2 dates could not be read. Undo brings back the 1 that it replaced.',
    )
    expect(storedTitles()).toEqual(['X', 'from another window'])
    // The imported row is stored with a field that the file doesn't contain; the row added on the
    // server directly has no such field.
    expect(server.rows().map((row) => row['actual_minutes'])).toEqual([0, undefined])
    await press('z')
    expect(visibleTitles()).toEqual(['A', 'from another window'])
  })

  // The last file has a zero byte after each character, line breaks included, as plain English
  // text has in UTF-16. The empty file can be read but gives no rows.
  test.each([
    ['nonsense', 'That file has no title column.'],
    ['Title\n"Milk', 'Row 2 of that file has a quotation mark'],
    ['', 'No tasks found in that file.'],
    ['Title\nMilk'.replaceAll(/./gs, '$&\0'), 'That file is not UTF-8 text.'],
  ])('of the file %j changes nothing and explains why', async (content, reason) => {
    const rendered = await open(['A'])
    await chooseFile(rendered, content)
    expect(screen.getByRole('dialog', { name: 'Could not import that file' })).toHaveTextContent(reason)
    expect([visibleTitles(), server.open()]).toEqual([['A'], []])
  })

  test('that the server refuses is rolled back and reported', async () => {
    const rendered = await open(['A'])
    await chooseFile(rendered, 'X')
    await replace(rendered)
    // The import asks for the current rows before it writes, so this request has to be answered
    // before there is a PUT to refuse.
    await act(async () => (await server.request('GET')).answer())
    await act(async () => (await server.request('PUT')).refuse())
    expect(screen.getByRole('dialog', { name: 'Could not import that file' })).toHaveTextContent(
      'fileNoCancel',
    )
    expect(visibleTitles()).toEqual(['A'])
    expect(screen.queryByRole('status')).toBeNull()
  })
})

describe('a new row in the panel', () => {
  const add = async () => {
    await open(['A'])
    await run(() => rows.add(emptyTask(), { panel: true }))
    await answerAll()
    expect(rows.panelRow?.title).toBe('')
  }

  test.each([
    { case: 'is closed', leave: () => rows.closePanel() },
    { case: 'closes for full width', leave: () => rows.toggleFullWidth() },
    { case: 'shows another row', leave: () => rows.openPanel(idOf('A')) },
    { case: 'shows the next new row', leave: () => rows.add(emptyTask({ title: 'B' }), { panel: true }) },
  ])('is deleted if nothing was entered and the panel $case', async ({ leave }) => {
    await add()
    // Noted before leaving, because afterwards the panel shows another row or none.
    const { id } = rows.panelRow ?? {}
    await run(leave)
    await answerAll()
    expect(rows.all.map((row) => row.id)).not.toContain(id)
    expect([storedTitles().includes(''), rows.selectedId === id]).toEqual([false, false])
    // The undo entry of the deleted row goes with it. An entry is left only in the last case,
    // where it belongs to the new row "B".
    expect(rows.history.undoLabel).toBe(storedTitles().includes('B') ? 'add task' : null)
  })

  test.each([
    { case: 'is deleted', title: undefined, expected: ['A'] },
    { case: 'is kept with the text that was typed', title: 'B', expected: ['A', 'B'] },
  ])('$case when the page is left', async ({ title, expected }) => {
    const { unmount } = await open(['A'])
    await run(() => rows.add(emptyTask(), { panel: true }))
    if (title) await run(() => rows.patch(idOf(''), { title }))
    // The page is gone while the creation is still unanswered, so deleting or keeping the row
    // cannot depend on another render.
    unmount()
    await answerAll()
    expect(storedTitles()).toEqual(expected)
  })

  test('is kept if its title was typed just before the panel closes', async () => {
    await add()
    // Both calls happen before React renders again. The panel must therefore look at the current
    // rows when it closes, not at those of the last render, where the title is still empty.
    await run(() => {
      rows.patch(rows.panelRow?.id ?? '', { title: 'Typed' })
      rows.closePanel()
    })
    await answerAll()
    expect(storedTitles()).toEqual(['A', 'Typed'])
  })
})

test('the copy of a row is selected before and after the server has stored it', async () => {
  await open(['A'])
  const [row] = rows.all
  await run(() => row && rows.duplicate(duplicateOf(row)))
  // Goes through `find`, which also accepts earlier ids, so the check doesn't depend on the id
  // staying the same once the row is stored.
  const selected = () => rows.find(rows.selectedId ?? '')?.title
  expect(selected()).toBe('A (copy)')
  await answerAll()
  expect([selected(), storedTitles()]).toEqual(['A (copy)', ['A', 'A (copy)']])
})

test('a row can be moved to all other pages of its type except locked ones', () => {
  const page = aPage('here', 'tasks')
  const others = [aPage('x', 'tasks', { name: 'Open' }), aPage('y', 'tasks', { name: 'Shut', locked: true })]
  const spaces = [aSpace('s', 'Home', [page, ...others, aPage('z', 'goals')])]
  renderInWorkspace(<Tasks page={page} />, { spaces })
  // The number of entries has to match as well, so neither the page itself nor the goals page may
  // appear. The locked page is listed but cannot be chosen.
  expect(rows.moveItem(emptyTask())?.items).toMatchObject([
    { label: 'Home / Open', disabled: false },
    { label: 'Home / Shut', disabled: true },
  ])
})

test('undo brings a moved row back from its new page', async () => {
  server = heldServer('/api/tasks/', 'tasks', true)
  server.add('A')
  const [here, there] = [aPage(randomId('p'), 'tasks'), aPage(randomId('p'), 'tasks')]
  // Assigns the row to the first page by changing the server's own object, since `add` was given
  // just a title.
  Object.assign(server.rows()[0] ?? {}, { page: here.id })
  renderInWorkspace(<Tasks page={here} />, { spaces: [aSpace('s', 'Home', [here, there])] })
  await answerAll()
  const pages = () => server.rows().map(({ page }) => page)
  const [entry] = rows.moveItem(rows.all[0] as Task)?.items ?? []
  await run(() => entry && entry.onSelect?.())
  await answerAll()
  expect(pages()).toEqual([there.id])
  await press('z')
  await answerAll()
  expect(pages()).toEqual([here.id])
})

test('reordering moves a row next to another one, and ignores a row that is there already or does not exist', async () => {
  await open(['C', 'B', 'A'])
  // A already follows B in C, B, A, so there is nothing to send or to undo. Moving C behind A
  // afterwards gives B, A, C.
  await run(() => rows.reorder(idOf('A'), idOf('B'), true))
  expect([server.open(), rows.history.canUndo]).toEqual([[], false])
  await run(() => rows.reorder(idOf('C'), idOf('A'), true))
  await answerAll()
  expect(storedTitles()).toEqual(['B', 'A', 'C'])
  await run(() => rows.reorder('gone', idOf('A'), true))
  expect(server.open()).toEqual([])
})

test('reordering by the order on screen makes it the page’s own, and hidden rows keep their places', async () => {
  await open(['D', 'B', 'A', 'C'])
  const shown = ['A', 'C', 'D'].flatMap((title) => rows.find(idOf(title)) ?? [])
  // The screen shows A, C, D, and D is dropped before C, which gives A, D, C. B is hidden and
  // keeps the second place, and the others fill the remaining ones in their new order: A, B, D, C.
  await run(() => rows.reorder(idOf('D'), idOf('C'), false, { shown }))
  await answerAll()
  expect(storedTitles()).toEqual(['A', 'B', 'D', 'C'])
})
