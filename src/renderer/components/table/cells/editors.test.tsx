/*
 * Drives the text, day and choice editors with simulated keys and clicks, and checks which patches
 * or ids they report and whether they ask to close or to move on. The text editor runs through
 * `FieldEditor` in a small host that unmounts it as soon as it closes or moves. The other two are
 * rendered directly with mock callbacks that do nothing, so they stay on screen and a test can go
 * on pressing keys after a close or a move. Comparing the full list of mock calls also catches a
 * second, unwanted commit.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { describe, expect, test, vi } from 'vitest'
import { ChoiceEditor } from './ChoiceEditor'
import { DateEditor } from './DateEditor'
import { FieldEditor } from './FieldEditor'
import { type FieldSpec } from '@/components/table/types'

interface Row {
  title: string
  percent: number | null
  day: string | null
}

/**
 * With `percent` null, the percent field starts with empty text, while the title and the day start
 * with a value.
 */
const row: Row = { title: 'Order glaze', percent: null, day: '2026-03-09' }

/**
 * Trimming makes added spaces no change at all: "Order glaze" plus two spaces writes the title
 * that the row already has.
 */
const TITLE: FieldSpec<Row> = { read: ({ title }) => title, write: (text) => ({ title: text.trim() }) }
const PERCENT: FieldSpec<Row> = {
  read: ({ percent }) => String(percent ?? ''),
  // Empty text has to be caught first, since `Number('')` is 0 and not null.
  write: (text) => ({ percent: text ? Number(text) : null }),
  sanitise: (text) => text.replace(/\D/g, ''),
  suffix: '%',
}
/**
 * Reading and writing mirror each other: null becomes empty text, and empty text becomes null
 * again. That is how clearing ends in `{ day: null }`.
 */
const DAY: FieldSpec<Row> = { read: ({ day }) => day ?? '', write: (text) => ({ day: text || null }) }

/** Renders an editor as a table does: it unmounts when it asks to close or to move on. */
function openField(field: FieldSpec<Row> = TITLE) {
  const callbacks = { commit: vi.fn(), close: vi.fn(), move: vi.fn() }
  function Host() {
    const [open, setOpen] = useState(true)
    // Reports first and unmounts afterwards. An editor that has committed on Enter or Tab must
    // therefore not commit again while it unmounts.
    const end = (callback: () => void) => {
      callback()
      setOpen(false)
    }
    if (!open) return null
    return (
      <FieldEditor
        field={field}
        row={row}
        label="Name"
        onCommit={callbacks.commit}
        onClose={() => end(callbacks.close)}
        onMove={(delta) => end(() => void callbacks.move(delta))}
      />
    )
  }
  // The extra button gives the blur test something to click outside the editor.
  const view = render(
    <>
      <Host />
      <button>Elsewhere</button>
    </>,
  )
  return {
    ...callbacks,
    ...view,
    user: userEvent.setup(),
    input: screen.getByLabelText<HTMLInputElement>('Name'),
  }
}

describe('the text editor', () => {
  // The "!" lands behind the existing title, so these cases also rely on the caret being at the
  // end when the editor opens. Shift+Enter neither commits, closes nor moves, and Tab reports a
  // move without a close.
  test.each([
    { keys: '!{Enter}', commits: [{ title: 'Order glaze!' }], closes: 1, moves: [] },
    { keys: '!{Tab}', commits: [{ title: 'Order glaze!' }], closes: 0, moves: [[1]] },
    { keys: '!{Shift>}{Tab}{/Shift}', commits: [{ title: 'Order glaze!' }], closes: 0, moves: [[-1]] },
    { keys: '!{Escape}', commits: [], closes: 1, moves: [] },
    { keys: '!{Shift>}{Enter}{/Shift}', commits: [], closes: 0, moves: [] },
    { keys: '{Enter}', commits: [], closes: 1, moves: [] },
    { keys: '  {Tab}', commits: [], closes: 0, moves: [[1]] },
  ])('$keys commits $commits', async ({ keys, commits, closes, moves }) => {
    const { user, commit, close, move } = openField()
    await user.keyboard(keys)
    // Each mock call is a list of arguments, hence the array around every patch.
    expect(commit.mock.calls).toEqual(commits.map((patch) => [patch]))
    expect(close).toHaveBeenCalledTimes(closes)
    expect(move.mock.calls).toEqual(moves)
  })

  // Appending would give "012", because `sanitise` strips only what is not a digit.
  test('typing replaces a lone 0', async () => {
    const { user, input } = openField({ ...PERCENT, read: () => '0' })
    await user.keyboard('12')
    expect(input).toHaveValue('12')
  })

  // The click blurs the input, and the close that follows unmounts it. Both could commit the text,
  // but only one commit may arrive.
  test('commits the text once on blur', async () => {
    const { user, commit, close } = openField()
    await user.keyboard('!')
    await user.click(screen.getByText('Elsewhere'))
    expect(commit.mock.calls).toEqual([[{ title: 'Order glaze!' }]])
    expect(close).toHaveBeenCalledTimes(1)
  })

  // No key or blur precedes the unmount here, so text in progress must not be lost when the table
  // removes the editor.
  test('commits the text when it unmounts', async () => {
    const { user, commit, unmount } = openField()
    await user.keyboard('!')
    unmount()
    expect(commit.mock.calls).toEqual([[{ title: 'Order glaze!' }]])
  })

  // Browsers mark such keys in two ways: with the `isComposing` flag or with the key code 229.
  // Either one alone has to be enough.
  test.each([{ isComposing: true }, { keyCode: 229 }])(
    'ignores keys that belong to an IME composition (%o)',
    (sign) => {
      const { input, commit, close, move } = openField()
      // Changes the text first, so that an Enter or Tab taken by mistake would have something to
      // commit.
      fireEvent.change(input, { target: { value: '釉薬' } })
      for (const key of ['Enter', 'Escape', 'Tab']) fireEvent.keyDown(input, { key, ...sign })
      for (const callback of [commit, close, move]) expect(callback).not.toHaveBeenCalled()
      expect(input).toHaveFocus()
    },
  )

  // The written title '' differs from the one in the row, so comparing patch and row alone would
  // commit it. Merely tabbing through a cell must not rewrite its value.
  test('commits nothing without typing, even if the field would write another value', async () => {
    const { user, commit, move } = openField({ ...TITLE, write: () => ({ title: '' }) })
    await user.keyboard('{Tab}')
    expect(move).toHaveBeenCalledOnce()
    expect(commit).not.toHaveBeenCalled()
  })

  // A single-line input cannot hold line breaks, so each one is shown as an arrow with a space on
  // both sides, and is turned back on commit.
  test('keeps the line breaks of a text', async () => {
    const { user, input, commit } = openField({ ...TITLE, read: () => 'Glaze\n\n- blue' })
    expect(input).toHaveValue('Glaze ↵  ↵ - blue')
    await user.keyboard('!{Enter}')
    expect(commit.mock.calls).toEqual([[{ title: 'Glaze\n\n- blue!' }]])
  })

  test('sanitises every change, and shows the suffix while there is text', async () => {
    // The percent is null, so the text is empty at first and the suffix is absent.
    const { user, input, commit } = openField(PERCENT)
    expect(screen.queryByText('%')).toBeNull()
    await user.keyboard('4a2')
    expect(input).toHaveValue('42')
    expect(screen.getByText('%')).toBeVisible()
    await user.keyboard('{Enter}')
    expect(commit.mock.calls).toEqual([[{ percent: 42 }]])
  })
})

describe('the day editor', () => {
  // A test can pass its own `field` to change what clearing the day writes.
  const openDayEditor = (day: string | null, field = DAY) => {
    const callbacks = { commit: vi.fn(), close: vi.fn(), move: vi.fn() }
    const { commit, close, move } = callbacks
    render(<DateEditor field={field} row={{ ...row, day }} onCommit={commit} onClose={close} onMove={move} />)
    return { ...callbacks, user: userEvent.setup() }
  }

  // Picking the day that is already set closes without a commit. The value "soon" is no date, yet
  // it can still be cleared.
  test.each([
    { day: '2026-03-09', pick: '12 March 2026', commits: [{ day: '2026-03-12' }] },
    { day: '2026-03-09', pick: '9 March 2026', commits: [] },
    { day: '2026-03-09', pick: 'Clear date', commits: [{ day: null }] },
    { day: 'soon', pick: 'Clear date', commits: [{ day: null }] },
  ])('commits $commits for $pick when the day is $day', async ({ day, pick, commits }) => {
    const { user, commit, close } = openDayEditor(day)
    await user.click(screen.getByRole('button', { name: pick }))
    expect(commit.mock.calls).toEqual(commits.map((patch) => [patch]))
    expect(close).toHaveBeenCalledTimes(1)
  })

  test('cannot clear a day that is required', async () => {
    // Without a day, this `write` returns a patch with no keys, which changes nothing in the row.
    const { user, commit } = openDayEditor('2026-03-09', { ...DAY, write: (day) => (day ? { day } : {}) })
    await user.click(screen.getByText('Clear date'))
    expect(commit).not.toHaveBeenCalled()
  })

  // One step down and one left lead from the 9th to the 16th and then the 15th. Three steps up
  // leave the days for the buttons above, so Tab has no day to commit.
  test.each([
    { keys: '{Tab}', commits: [], moves: [[1]] },
    { keys: '{Shift>}{Tab}{/Shift}', commits: [], moves: [[-1]] },
    { keys: '{ArrowDown}{ArrowLeft}{Tab}', commits: [{ day: '2026-03-15' }], moves: [[1]] },
    { keys: '{ArrowUp}{ArrowUp}{ArrowUp}{Tab}', commits: [], moves: [[1]] },
  ])('$keys leaves the cell and commits $commits', async ({ keys, commits, moves }) => {
    const { user, commit, close, move } = openDayEditor('2026-03-09')
    await user.keyboard(keys)
    expect(commit.mock.calls).toEqual(commits.map((patch) => [patch]))
    expect(move.mock.calls).toEqual(moves)
    expect(close).not.toHaveBeenCalled()
  })

  test('Tab commits a day only if it was reached with the arrow keys', async () => {
    const { user, commit, move } = openDayEditor('2026-03-09')
    await user.click(screen.getByRole('button', { name: 'March 2026' }))
    await user.click(screen.getByRole('button', { name: 'May' }))
    // Choosing a month moves the focus to its first day, but that does not count as reaching the
    // day with the arrow keys.
    expect(screen.getByRole('button', { name: '1 May 2026' })).toHaveFocus()
    await user.keyboard('{Tab}')
    // Pressing on a day and releasing elsewhere focuses it without a click, so the day is not
    // picked.
    await user.pointer([
      { keys: '[MouseLeft>]', target: screen.getByRole('button', { name: '12 May 2026' }) },
      { keys: '[/MouseLeft]', target: document.body },
    ])
    expect(screen.getByRole('button', { name: '12 May 2026' })).toHaveFocus()
    await user.keyboard('{Tab}')
    expect(commit).not.toHaveBeenCalled()
    // A single arrow key, from the 12th to the 13th, is enough to make Tab commit. This is the
    // third Tab, hence three moves.
    await user.keyboard('{ArrowRight}{Tab}')
    expect(commit.mock.calls).toEqual([[{ day: '2026-05-13' }]])
    expect(move).toHaveBeenCalledTimes(3)
  })

  test('the arrow keys lead from the first week to the buttons, and back', async () => {
    const { user, commit } = openDayEditor('2026-03-09')
    const button = (name: string) => screen.getByRole('button', { name })
    await user.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}')
    expect(button('Next month')).toHaveFocus()
    await user.keyboard('{ArrowDown}')
    expect(button('9 March 2026')).toHaveFocus()
    // Starts from the 9th again: three steps up to "Next month", two to the left, and one more up
    // to the clear button.
    await user.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}{ArrowLeft}{ArrowLeft}{ArrowUp}')
    expect(button('Clear date')).toHaveFocus()
    await user.keyboard('{Enter}')
    expect(commit.mock.calls).toEqual([[{ day: null }]])
  })

  test('has no clear button without a day, and Escape commits nothing', async () => {
    const { user, commit, close } = openDayEditor(null)
    expect(screen.queryByText('Clear date')).toBeNull()
    await user.keyboard('{Escape}')
    expect(commit).not.toHaveBeenCalled()
    expect(close).toHaveBeenCalledTimes(1)
  })
})

describe('the choice editor', () => {
  const options = ['Low', 'Medium', 'High'].map((label) => ({ id: label.toLowerCase(), label }))
  // `selected` is a list of ids when `multi` is set, and otherwise a single id. Medium is the
  // middle option, so there is one on either side of it.
  const openChoiceEditor = (multi: boolean) => {
    const callbacks = { choose: vi.fn(), clear: vi.fn(), close: vi.fn(), move: vi.fn() }
    render(
      <ChoiceEditor
        options={options}
        selected={multi ? ['medium'] : 'medium'}
        multi={multi}
        onChoose={callbacks.choose}
        onClear={callbacks.clear}
        onClose={callbacks.close}
        onMove={callbacks.move}
      />,
    )
    return { ...callbacks, user: userEvent.setup() }
  }

  test('chooses an option by keyboard and closes', async () => {
    const { user, choose, close } = openChoiceEditor(false)
    // A clear handler is passed here too, but a single choice offers no such button.
    expect(screen.queryByText('Clear')).toBeNull()
    await user.keyboard('{ArrowDown}{Enter}')
    expect(choose.mock.calls).toEqual([['high']])
    expect(close).toHaveBeenCalledTimes(1)
  })

  test('Tab chooses the option that was reached with the arrow keys, and moves to the next cell', async () => {
    const { user, choose, close, move } = openChoiceEditor(false)
    // Medium is only the current choice at this point, not one reached by arrow key, so Tab just
    // moves on.
    await user.keyboard('{Tab}')
    expect(choose).not.toHaveBeenCalled()
    await user.keyboard('{ArrowDown}{Tab}')
    expect(choose.mock.calls).toEqual([['high']])
    expect(move.mock.calls).toEqual([[1], [1]])
    expect(close).not.toHaveBeenCalled()
  })

  test('stays open for several choices; the arrow keys reach the buttons below, and Tab the next cell', async () => {
    const { user, choose, clear, close, move } = openChoiceEditor(true)
    await user.click(screen.getByText('Low'))
    expect(choose.mock.calls).toEqual([['low']])
    // From Low, the steps pass Medium and High and end on the button below the options.
    await user.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}')
    expect(screen.getByText('Clear')).toHaveFocus()
    await user.keyboard('{Enter}')
    expect(clear).toHaveBeenCalledTimes(1)
    expect(close).not.toHaveBeenCalled()
    // Unlike with a single choice, Tab does not choose the option reached by arrow key, so the
    // count stays at the one click.
    await user.keyboard('{ArrowUp}{Tab}')
    expect(choose).toHaveBeenCalledTimes(1)
    expect(move.mock.calls).toEqual([[1]])
  })
})
