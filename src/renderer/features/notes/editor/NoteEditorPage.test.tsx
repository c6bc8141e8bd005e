/*
 * Runs the note editor inside a rendered workspace, against a fake server that holds each request
 * until the test answers it. A typical test stores a note with `open`, types or clicks as a user
 * would, compares the text fields and the caret, and then calls `save` to compare what reached the
 * server. `server` and `page` are shared by the helpers: `beforeEach` replaces the server, while
 * `page` has to be set before `renderEditor` runs, because the route and the space are built from
 * it. Answers are given by hand, so a test can also act while a request is still under way.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { Route, Routes } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { randomId } from '@/lib/randomId'
import { catchKeys } from '@/lib/input/earlyKeys'
import { itemRoute } from '@/workspace/routes'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../../test/renderer/render'
import type { Block } from '../model'
import { NoteEditorPage } from './NoteEditorPage'

let server: ReturnType<typeof heldServer>
let page: Page

beforeEach(() => {
  server = heldServer('/api/notes/', 'notes')
})

/**
 * Builds a text block unless `fields` overrides the type, since the overrides are spread last.
 */
const block = (id: string, text: string, fields: Partial<Block> = {}): Block => ({
  id,
  type: 'text',
  text,
  ...fields,
})
/**
 * Wrapped in `act` so that the React updates caused by the answers are applied before the test
 * goes on.
 */
const answer = () => act(() => server.answerAll())

function renderEditor(itemId: string) {
  const space = aSpace('s', 'Home', [page])
  const editor = (
    <Routes>
      <Route path="/p/:pageId/n/:itemId" element={<NoteEditorPage page={page} space={space} />} />
    </Routes>
  )
  return renderInWorkspace(editor, { spaces: [space], path: itemRoute(page.id, itemId) })
}

/** Opens a note with one sheet of these blocks or, for null, a new note. */
async function open(blocks: Block[] | null, fields: Partial<Page> = {}, note: object = {}) {
  // The random id gives each call a page of its own, so rows or drafts kept under one page id do
  // not turn up under another.
  page = aPage(randomId('p'), 'notes', fields)
  if (blocks) {
    server.add('Plans')
    // `note` is spread after the sheets, so a test can set further fields of the stored row, such
    // as `pinned`, or even replace the sheets.
    Object.assign(server.rows()[0] as WireRow, { sheets: [{ id: 'sh', name: 'Sheet 1', blocks }], ...note })
  }
  const rendered = renderEditor(blocks ? 's1' : 'new')
  await answer()
  // Answering the request is not enough: the text fields appear after a later render, and tests
  // use `field(0)` right after this call.
  await waitFor(() => expect(texts().length).toBeGreaterThan(0))
  return rendered.user
}

/**
 * Queried afresh on each call, because blocks come and go while a test types. The title is a
 * textarea too and is left out, so index 0 is the first field of the text.
 */
const fields = () => [...document.querySelectorAll<HTMLTextAreaElement>('textarea:not([aria-label=Title])')]
const texts = () => fields().map(({ value }) => value)
const field = (at: number) => fields()[at] as HTMLTextAreaElement
/**
 * Shows the caret as a bar in the text of the focused field: "First" with the caret at 2 gives
 * "Fi|rst". It needs a focused text field, so it also proves where the focus is.
 */
const caret = () => {
  const at = document.activeElement as HTMLTextAreaElement
  return `${at.value.slice(0, at.selectionStart)}|${at.value.slice(at.selectionStart)}`
}

/**
 * Gives one list per sheet with "type text" for each block. A block with empty text keeps the
 * space after its type, as in "table ", and the result is undefined when the server has no row.
 */
const storedBlocks = () =>
  (server.rows()[0]?.['sheets'] as { blocks: Block[] }[] | undefined)?.map(({ blocks }) =>
    blocks.map(({ type, text }) => `${type} ${text}`),
  )
/**
 * Call it only when there is a change to send: with no request under way, the wait below times out
 * and the test fails.
 */
const save = async () => {
  // The editor saves at once when the window loses the focus.
  fireEvent.blur(window)
  await waitFor(() => expect(server.open().length).toBeGreaterThan(0))
  await answer()
}

// The keys are fired at the body before anything is rendered. They form the lines "Sh" and "Mi":
// the first becomes the title, the second the text. The "!" typed afterwards lands behind "Mi",
// which shows that the caret followed the text.
test('keys typed before a new note is on screen go into its title and text', async () => {
  catchKeys('note')
  for (const key of ['S', 'h', 'Enter', 'M', 'i']) fireEvent.keyDown(document.body, { key })
  const user = await open(null)
  expect(screen.getByRole('textbox', { name: 'Title' })).toHaveValue('Sh')
  await user.keyboard('!')
  expect(texts()).toEqual(['Mi!'])
})

test('the creation date is shown in the local time zone', async () => {
  // 04:00 UTC on March 2 is 20:00 on March 1 in Los Angeles, so a date formatted in UTC would show
  // the wrong day.
  vi.stubEnv('TZ', 'America/Los_Angeles')
  server.add('Plans')
  Object.assign(server.rows()[0] as WireRow, { created_at: '2026-03-02T04:00:00Z' })
  page = aPage(randomId('p'), 'notes')
  renderEditor('s1')
  await answer()
  expect(await screen.findByText('Created Mar 1, 2026')).toBeVisible()
  vi.unstubAllEnvs()
})

test('shortcuts, slash commands and Enter create blocks and move the caret into them', async () => {
  const user = await open([block('a', '')])
  await user.click(field(0))
  // The hyphen and space start a list, which the first Enter continues. Enter in the empty third
  // item ends the list instead of leaving an empty bullet behind, so the heading comes directly
  // after "two". The last Enter picks the table from the slash menu.
  await user.keyboard('- one{Enter}two{Enter}{Enter}/h1 Head{Enter}/tab{Enter}')
  expect((await screen.findAllByPlaceholderText('Column'))[0]).toHaveFocus()
  await user.click(screen.getByLabelText('Write here'))
  // The three hyphens become a divider and "after" goes into the text below it. Backspace at the
  // start of that text has to leave the divider in place, as the stored blocks confirm.
  await user.keyboard('---after{Home}{Backspace}')
  expect(caret()).toBe('|after')
  await save()
  expect(storedBlocks()).toEqual([
    ['bullet one', 'bullet two', 'heading Head', 'table ', 'divider ', 'text after'],
  ])
})

test('Tab in the last cell and the "Add a row" button both add a table row and focus it', async () => {
  // With a single column, the cell "Ann" is both the last of its row and the last of the table, so
  // Tab has no next cell to go to.
  const rows = [['Name'], ['Ann']]
  const user = await open([block('t', '', { type: 'table', rows }), block('a', '')])
  await user.click(screen.getByDisplayValue('Ann'))
  await user.keyboard('{Tab}Bob')
  await user.click(screen.getByRole('button', { name: 'Add a row' }))
  await user.keyboard('Cleo')
  await save()
  // Typing "Bob" and "Cleo" without a click proves that each new row took the focus. The empty
  // object stands for the text block below the table and matches whatever it holds.
  expect(server.rows()).toMatchObject([
    { sheets: [{ blocks: [{ rows: [...rows, ['Bob'], ['Cleo']] }, {}] }] },
  ])
})

test('after Escape the slash menu stays closed until another slash is typed', async () => {
  const user = await open([block('a', '')])
  await user.click(field(0))
  // A function rather than a value, because the menu is opened and closed several times and has to
  // be looked up anew.
  const menu = () => screen.queryByRole('listbox')
  await user.keyboard('/bulle')
  expect(menu()).toBeVisible()
  // With the menu closed, the completed "/bullet " stays plain text and Enter starts a new block
  // instead of choosing an entry.
  await user.keyboard('{Escape}t {Enter}')
  expect(menu()).toBeNull()
  await user.keyboard('/zzz')
  expect(screen.getByText(/^Nothing matches/)).toBeVisible()
  await user.keyboard('{Escape}')
  expect(screen.queryByText(/^Nothing matches/)).toBeNull()
  expect(texts()).toEqual(['/bullet ', '/zzz'])
  // Four Backspaces remove "/zzz", so the new slash is typed into an empty block and the earlier
  // Escape no longer counts.
  await user.keyboard('{Backspace}{Backspace}{Backspace}{Backspace}/')
  expect(menu()).toBeVisible()
})

// Each case lists its name, the keys, the texts they lead to and then the caret after each undo,
// latest change first. In the first case, "First" loses two letters and gains an "e": one undo
// gives "Fir|", the next "First|", so deleting and typing are separate steps. For the list, undo
// first takes back the letter, then the conversion, which brings back the typed hyphen, then the
// hyphen and finally the split.
test.each([
  ['typed and deleted letters', '{End}{Backspace}{Backspace}e', ['Fire', 'Second'], 'Fir|', 'First|'],
  ['a text that was split', '{ArrowRight}{Enter}x', ['F', 'xirst', 'Second'], '|irst', 'F|irst'],
  [
    'two texts that were joined',
    '{ArrowDown}{Home}{Backspace}!',
    ['First!Second'],
    'First|Second',
    '|Second',
  ],
  ['a shortcut for a divider', '{Enter}{ArrowUp}---', ['First', 'Second'], '--|', '|', '|First'],
  ['a shortcut for a list', '{Enter}{ArrowUp}- a', ['a', 'First', 'Second'], '|', '-|', '|', '|First'],
])('undo and redo work for %s', async (_, keys, written, ...carets) => {
  const user = await open([block('a', 'First'), block('b', 'Second')])
  await user.click(field(0))
  await user.keyboard('{Home}')
  await user.keyboard(keys)
  expect(texts()).toEqual(written)
  for (const expected of carets) {
    await user.keyboard('{Control>}z{/Control}')
    expect(caret()).toBe(expected)
  }
  expect(texts()).toEqual(['First', 'Second'])
  // One redo for each undo above, so the history has to arrive back at exactly the texts that the
  // keys produced.
  await user.keyboard('{Control>}{Shift>}Z{/Shift}{/Control}'.repeat(carets.length))
  expect(texts()).toEqual(written)
  await save()
})

// Comparing the old and new text cannot tell where these edits took place. "First" and "FiFiFirst"
// share the start "Fi", which would suggest an insertion at 2 although it was at 0. In "Glass" the
// first "s" is deleted, yet the result looks the same as if the last one had gone. The expected
// carets therefore depend on the real position of the edit.
test.each([
  [
    'typing the same letters as those that follow',
    'First',
    '{Home}FiFi',
    'FiFiFirst',
    '|First',
    'FiFi|First',
  ],
  ['deleting one of two equal letters', 'Glass', '{End}{ArrowLeft}{Backspace}', 'Glas', 'Glas|s', 'Gla|s'],
])(
  'undo and redo put the caret in the right place after %s',
  async (_, text, keys, written, undone, redone) => {
    const user = await open([block('a', text), block('b', '', { type: 'table', rows: [[text, '']] })])
    // The selection from 0 to 9 covers the whole old title, so the typed text replaces it and all
    // three fields start out the same.
    await user.type(screen.getByLabelText('Title'), text, {
      initialSelectionStart: 0,
      initialSelectionEnd: 9,
    })
    for (const name of ['Title', 'Text', 'Row 1, column 1']) {
      const place = screen.getByLabelText(name)
      await user.click(place)
      await user.keyboard(keys)
      expect(place).toHaveValue(written)
      // Takes the focus out of the field, so undo has to work without a focused field and also
      // bring the caret back to the one it changes.
      await user.click(document.body)
      await user.keyboard('{Control>}z{/Control}')
      expect(caret()).toBe(undone)
      await user.keyboard('{Control>}y{/Control}')
      expect(caret()).toBe(redone)
    }
  },
)

test('one undo reverts a dragged word, even if both fields get their beforeinput event before either changes', async () => {
  const user = await open([block('a', 'First word'), block('b', 'Second')])
  await user.click(field(1))
  const places = [
    { place: field(0), inputType: 'deleteByDrag', value: 'First' },
    { place: field(1), inputType: 'insertFromDrop', value: 'Second word' },
  ]
  const dispatch = (type: string) => {
    for (const { place, inputType } of places)
      fireEvent(place, new InputEvent(type, { inputType, bubbles: true }))
  }
  // Both events come before either value changes, so the editor cannot rely on each field's
  // `beforeinput` being followed directly by its own `input`. The values are set by hand because
  // dispatched events do not edit a field.
  dispatch('beforeinput')
  for (const { place, value } of places) place.value = value
  dispatch('input')
  await user.keyboard('{Control>}z{/Control}')
  expect(texts()).toEqual(['First word', 'Second'])
})

test('undo and redo in the menu of the browser use the history of the note, except while a dialog is open', async () => {
  const user = await open([block('a', 'First')])
  await user.click(field(0))
  await user.keyboard('{ArrowLeft}{Enter}')
  // `fireEvent` returns false when a handler has called `preventDefault`, so false means that the
  // browser's own undo was stopped.
  const choose = (inputType: string) =>
    fireEvent(field(0), new InputEvent('beforeinput', { inputType, bubbles: true, cancelable: true }))
  expect(choose('historyUndo')).toBe(false)
  expect(texts()).toEqual(['First'])
  expect(choose('historyRedo')).toBe(false)
  expect(texts()).toEqual(['Firs', 't'])
  await user.click(screen.getByRole('button', { name: 'No date' }))
  await screen.findByRole('dialog')
  // With the dialog open the browser's undo is still stopped, but the note stays as it is.
  expect(choose('historyUndo')).toBe(false)
  expect(texts()).toEqual(['Firs', 't'])
})

test('a link that undo restores gets the focus', async () => {
  // The workspace has no page with the id "gone", so the button found below can take its name only
  // from the label stored in the link.
  const target = { kind: 'page', pageId: 'gone', rowId: null, label: 'Plans' } as const
  const user = await open([block('a', '', { type: 'link', target }), block('b', 'Below')])
  await user.click(screen.getByRole('button', { name: 'Remove this link' }))
  await user.keyboard('{Control>}z{/Control}')
  // A link has no text field for a caret, so its button receives the focus instead.
  expect(screen.getByRole('button', { name: /^Plans/ })).toHaveFocus()
})

test('undo restores a deleted sheet and shows it', async () => {
  const user = await open([block('a', 'Here')])
  await user.click(screen.getByRole('button', { name: 'Add a sheet' }))
  // The new sheet is shown at once, so the first field now belongs to it and no longer to the
  // sheet with "Here".
  await user.type(field(0), 'There')
  await save()
  await user.pointer({ target: screen.getByRole('button', { name: 'Sheet 2' }), keys: '[MouseRight]' })
  await user.click(await screen.findByRole('menuitem', { name: 'Delete sheet' }))
  expect(texts()).toEqual(['Here'])
  await user.keyboard('{Control>}z{/Control}')
  // "There" is visible without a click on the tab, so undo also switches back to the restored
  // sheet.
  expect(texts()).toEqual(['There'])
})

test('a sheet is renamed in its tab, which then has the focus', async () => {
  const user = await open([block('a', 'First')])
  await user.click(screen.getByRole('button', { name: 'Add a sheet' }))
  await user.pointer({ target: screen.getByRole('button', { name: 'Sheet 1' }), keys: '[MouseRight]' })
  await user.click(await screen.findByRole('menuitem', { name: 'Rename' }))
  // The name is typed without clicking or clearing a field, so the rename field has to take the
  // focus with the old name selected.
  await user.keyboard('Plan{Enter}')
  expect(await screen.findByRole('button', { name: 'Plan' })).toHaveFocus()
  await save()
})

test('Enter in the title moves the caret into the text', async () => {
  const user = await open([block('a', 'First')])
  await user.click(screen.getByLabelText('Title'))
  await user.keyboard('{Enter}')
  // The click left the caret in the title, and Enter puts it at the start of the first block
  // without adding a block above it.
  expect(caret()).toBe('|First')
})

test('while an input method composes a word, Enter does not split the block and shortcuts do not change its type', async () => {
  const user = await open([block('a', '')])
  await user.click(field(0))
  // Imitates the input method: the value changes first, then an `input` event reports that the
  // composition is still going on.
  const compose = (text: string) => {
    field(0).value = text
    fireEvent(field(0), new InputEvent('input', { bubbles: true, isComposing: true }))
  }
  fireEvent.compositionStart(field(0))
  compose('- ')
  fireEvent.keyDown(field(0), { key: 'Enter', isComposing: true })
  // Some browsers mark a key that the input method handles only with key code 229, without
  // `isComposing`, so both forms have to be ignored.
  fireEvent.keyDown(field(0), { key: 'Enter', keyCode: 229 })
  expect(texts()).toEqual(['- '])
  compose('かな')
  fireEvent.compositionEnd(field(0))
  await save()
  // The hyphen and space existed only during the composition, so the block is still of type text.
  expect(storedBlocks()).toEqual([['text かな']])
})

test('a new note is created while the user types, and keeps the focus and the active sheet when its address changes', async () => {
  const user = await open(null)
  expect(screen.getByLabelText('Title')).toHaveFocus()
  await user.keyboard('Plans')
  await user.click(screen.getByRole('button', { name: 'Add a sheet' }))
  await user.click(field(0))
  // The request is held open here, so "Second" is typed while the note is being created and is not
  // part of what was sent.
  await waitFor(() => expect(server.open()).toEqual(['POST']))
  await user.keyboard('Second')
  const typing = field(0)
  // On a slow machine, the second sheet may already be saving. `save` responds to that request.
  await act(async () => (await server.request('POST')).answer())
  await waitFor(() => expect(location.hash).toBe(`#${itemRoute(page.id, 's1')}`))
  // It has to be the same DOM element: a new one with the same text would have lost the focus and
  // the caret.
  expect(field(0)).toBe(typing)
  expect(typing).toHaveFocus()
  expect(screen.getByRole('button', { name: 'Sheet 2' })).toHaveAttribute('aria-pressed', 'true')
  await save()
  // The first sheet was never typed into and is stored with one empty text block.
  expect(storedBlocks()).toEqual([['text '], ['text Second']])
  expect(screen.getByText(/^Saved \d\d:\d\d$/)).toBeVisible()
})

test('an emptied note is deleted but stays editable, and undo restores all of it', async () => {
  // `pinned` cannot be seen in the texts. It shows at the end whether undo brings back the other
  // fields of the note as well.
  const user = await open([block('a', 'x')], {}, { pinned: true })
  await user.clear(screen.getByLabelText('Title'))
  await user.click(field(0))
  const typing = field(0)
  await user.keyboard('{Backspace}')
  await save()
  // With the title and the text both empty, the save removes the row instead of storing a blank
  // note.
  expect(server.rows()).toEqual([])
  await waitFor(() => expect(location.hash).toBe(`#${itemRoute(page.id, 'new')}`))
  expect(field(0)).toBe(typing)
  expect(typing).toHaveFocus()
  await user.keyboard('{Control>}z{/Control}')
  await save()
  // The old row is gone, so this save has to create one again, with the fields of the deleted
  // note.
  expect(server.rows()).toMatchObject([{ pinned: true }])
  expect(storedBlocks()).toEqual([['text x']])
})

test('a note that was stored with an empty sheet can be edited', async () => {
  // The sheet has no blocks at all. `open` waits for a text field, so it succeeds only if the
  // editor adds a block by itself.
  const user = await open([])
  await user.type(field(0), 'Here')
  await save()
  expect(storedBlocks()).toEqual([['text Here']])
})

test('the editor offers a retry if the notes cannot be loaded, and says so if the note does not exist', async () => {
  page = aPage(randomId('p'), 'notes')
  const { user } = renderEditor('s9')
  // Refuses the first load. The second one, started by the button, succeeds but has no note "s9",
  // which leads to the other message.
  await act(async () => (await server.request('GET')).refuse(400))
  await user.click(await screen.findByRole('button', { name: 'Try again' }))
  await answer()
  expect(await screen.findByText('This note is gone')).toBeVisible()
})

test('a note on a locked page cannot be changed', async () => {
  const user = await open([block('a', 'Read me'), block('b', 'Done', { type: 'todo', done: true })], {
    locked: true,
  })
  // The typed character would show up in the texts and Enter would add a third entry, so the
  // comparison below covers both.
  await user.type(field(0), '!{Enter}')
  await user.click(screen.getByRole('checkbox'))
  expect(texts()).toEqual(['Read me', 'Done'])
  expect(screen.queryByLabelText('Write here')).toBeNull()
  await user.click(screen.getByRole('button', { name: 'Note actions' }))
  expect((await screen.findAllByRole('menuitem')).map(({ textContent }) => textContent)).toEqual([
    'Export',
    'Copy as Markdown',
    'Keyboard shortcuts',
  ])
  // No request is open, so none of the attempts above has led to a save.
  expect(server.open()).toEqual([])
})

test('a window that is restored after a crash shows its new note, although another window has created it', async () => {
  const change = { kind: 'create', row: { id: 'tmp-crashed', title: 'Plans' } }
  page = aPage(randomId('p'), 'notes')
  // A change left in local storage by a window that closed before sending it. Its list has to name
  // this page and its account has to match the one set below.
  const pending = {
    id: 'x',
    list: JSON.stringify(['notes', page.id]),
    account: 'u1',
    at: 1,
    version: 1,
    change,
  }
  localStorage.setItem('nuvra:unsent-changes:x', JSON.stringify(pending))
  // The dynamic imports that follow load new copies of the modules, while the editor imported at
  // the top keeps its own. The two copies act as two windows that share local storage.
  vi.resetModules()
  await (await import('@/lib/server/session')).setAccountId('u1')
  void (await import('../data')).notes.page(page.id).read()
  await answer()

  // The address still has the temporary id, although the other copy of the modules has had its
  // requests answered by now.
  renderEditor('tmp-crashed')
  await answer()
  expect(await screen.findByRole('textbox', { name: 'Title' })).toHaveValue('Plans')
})
