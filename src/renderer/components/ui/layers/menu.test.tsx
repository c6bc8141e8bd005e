/*
 * Renders the menu components, drives them with keyboard, pointer, touch and wheel events, and
 * reads the result from the DOM by role. An open menu shows as the role `menu`, and a scroll lock
 * shows in `blocked`, which sends a wheel event. The lock is a counter shared by the whole `menu`
 * module, so a holder left active by one test would change what `blocked` reports in the next.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { ActionsButton, ActionsMenu, ContextActions, useScrollLock } from './menu'

/**
 * `fireEvent` returns false once a listener has cancelled the event, so this is true while
 * `blockWheel` is attached.
 */
const blocked = () => !fireEvent.wheel(document.body)

test('choosing an entry does not trigger the clickable card around the menu', async () => {
  const user = userEvent.setup()
  // `onCard` serves as the click, pointer and context menu handler of the card, so one assertion
  // covers all three.
  const [onCard, onRename] = [vi.fn(), vi.fn()]
  render(
    <div onClick={onCard} onPointerDown={onCard} onContextMenu={onCard}>
      <ActionsButton
        items={[
          false,
          { id: 'rename', label: 'Rename', onSelect: onRename, items: [] },
          null,
          { id: 'x', label: 'X', disabled: true },
        ]}
      />
    </div>,
  )
  screen.getByRole('button', { name: 'More actions' }).focus()
  await user.keyboard('{Enter}')
  expect(blocked()).toBe(true)
  expect(screen.getByRole('menuitem', { name: 'Rename' })).toHaveFocus()
  expect(screen.getByRole('menuitem', { name: 'X' })).toHaveAttribute('aria-disabled', 'true')
  // React events bubble along the component tree, so the card could receive this one wherever the
  // menu is in the DOM.
  fireEvent.contextMenu(screen.getByRole('menuitem', { name: 'X' }))
  await user.click(screen.getByRole('menuitem', { name: 'Rename' }))
  expect(onRename).toHaveBeenCalledOnce()
  expect(onCard).not.toHaveBeenCalled()
  expect(screen.queryByRole('menu')).toBeNull()
  expect(blocked()).toBe(false)
})

test('on touch, a menu button opens its menu on a tap, but not when a scroll starts on it', () => {
  render(<ActionsButton items={[{ id: 'copy', label: 'Copy' }]} />)
  const button = screen.getByRole('button', { name: 'More actions' })
  const press = { pointerType: 'touch', button: 0 }
  fireEvent.pointerDown(button, press)
  // A touch that turns into a scroll ends in a cancel without a click, and on touch only the click
  // opens the menu.
  fireEvent.pointerCancel(button, press)
  expect(screen.queryByRole('menu')).toBeNull()
  fireEvent.pointerDown(button, press)
  fireEvent.pointerUp(button, press)
  fireEvent.click(button)
  expect(screen.getByRole('menu')).toBeInTheDocument()
})

test('a menu without entries renders neither a menu nor its trigger', () => {
  const { container } = render(
    <>
      <ActionsButton items={[]} />
      <ActionsMenu items={[null]}>
        <button type="button">Menu</button>
      </ActionsMenu>
    </>,
  )
  expect(container).toBeEmptyDOMElement()
})

test('a right click opens the menu unless it is disabled, and changing that does not remount the element', () => {
  const row = (disabled: boolean) => (
    <ContextActions items={[{ id: 'copy', label: 'Copy' }]} disabled={disabled}>
      <div>
        <input aria-label="Name" />
      </div>
    </ContextActions>
  )
  const { rerender } = render(row(true))
  const field = screen.getByRole('textbox')
  fireEvent.contextMenu(field)
  expect(screen.queryByRole('menu')).toBeNull()
  rerender(row(false))
  // The same DOM node must survive: while disabled, the wrapper stays and only its event handlers
  // are left out.
  expect(screen.getByRole('textbox')).toBe(field)

  // A long press in the focused text field selects and pastes text instead.
  field.focus()
  // The field must already have the focus here, since the handler compares the target with the
  // active element. True below means that the browser's own context menu was not prevented.
  fireEvent.pointerDown(field, { pointerType: 'touch' })
  expect(fireEvent.contextMenu(field)).toBe(true)
  expect(screen.queryByRole('menu')).toBeNull()

  // Each pointer press decides anew whether the touch is meant for text. Without this one, the
  // right click would still be ignored.
  fireEvent.pointerDown(field, { pointerType: 'mouse' })
  fireEvent.contextMenu(field)
  expect(screen.getByRole('menuitem', { name: 'Copy' })).toBeInTheDocument()
})

test('a menu shows the state at the time it opens, and an entry uses the state at the time it is chosen', async () => {
  const user = userEvent.setup()
  const page = { name: 'Old', locked: false }
  const remove = vi.fn<(name: string) => void>()
  const items = () => {
    const { name, locked } = page
    return [!locked && { id: 'delete', label: `Delete ${name}`, onSelect: () => remove(name) }]
  }
  render(<ActionsButton items={items} />)
  const choose = async (change: Partial<typeof page>) => {
    await user.click(screen.getByRole('button', { name: 'More actions' }))
    const entry = screen.getByRole('menuitem')
    Object.assign(page, change)
    await user.click(entry)
    return entry.textContent
  }
  page.name = 'New'
  expect(await choose({ name: 'Newer' })).toBe('Delete New')
  // The label was read while unlocked, but by the time of the click the list has no such entry, so
  // `remove` is not called a second time.
  expect(await choose({ locked: true })).toBe('Delete Newer')
  expect(remove.mock.calls).toEqual([['Newer']])
})

test('scrolling is blocked until no component blocks it any more, but never inside panels', () => {
  const Holder = ({ active }: { active: boolean }) => {
    useScrollLock(active)
    return null
  }
  const first = render(<Holder active />)
  const second = render(<Holder active />)
  const panel = document.createElement('div')
  panel.setAttribute('data-radix-popper-content-wrapper', '')
  document.body.append(panel)
  expect(fireEvent.wheel(panel)).toBe(true)
  panel.remove()

  // The count goes from 2 to 1 here and to 0 with the unmount, which covers both ways in which a
  // holder lets go.
  first.rerender(<Holder active={false} />)
  expect(blocked()).toBe(true)
  second.unmount()
  expect(blocked()).toBe(false)
})
