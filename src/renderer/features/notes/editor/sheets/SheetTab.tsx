/*
 * Draws the tab of one sheet, which activates it on a click and swaps itself for a name input
 * while it is being renamed. Renaming starts from the menu or with a double-click, neither of
 * which works when locked. When a tab becomes active, an effect scrolls it into view.
 */
import { useEffect, useRef } from 'react'
import { NameInput, useRenaming } from '@/components/ui/fields/NameInput'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import type { MenuItem } from '@/lib/menu'
import type { Sheet } from '../../model'

interface SheetTabProps {
  sheet: Sheet
  number: number
  active: boolean
  locked: boolean
  /** The menu items after "Rename". */
  items: readonly MenuItem[]
  onActivate: () => void
  onRename: (name: string) => void
}

/**
 * Shared by the button and the input, so the strip does not shift when renaming starts.
 */
const size = 'h-8 w-32 shrink-0 rounded-control px-3 text-center'

export function SheetTab({ sheet, number, active, locked, items, onActivate, onRename }: SheetTabProps) {
  const { name } = sheet
  const { renaming, startRenaming, endRenaming, takesFocus } = useRenaming()
  const tab = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    // The direct parent of the button has to be the element that scrolls.
    const strip = tab.current?.parentElement
    if (!active || !strip || !tab.current) return
    // Scrolls only the strip of tabs: `scrollIntoView` would scroll the note as well.
    const [own, box] = [tab.current.getBoundingClientRect(), strip.getBoundingClientRect()]
    // Moves by just the part that sticks out, and by 0 if the tab is fully visible. In a strip
    // from 100 to 400, a tab from 380 to 508 scrolls it by 108, and one that starts at 60 by -40.
    strip.scrollLeft += Math.min(0, own.left - box.left) + Math.max(0, own.right - box.right)
  }, [active])

  if (renaming) {
    return (
      <NameInput
        name={name}
        onCommit={(text) => {
          endRenaming()
          onRename(text)
        }}
        onCancel={endRenaming}
        className={size}
      />
    )
  }
  return (
    <ContextActions
      items={[{ id: 'rename', label: 'Rename', onSelect: startRenaming }, ...items]}
      disabled={locked}
    >
      <button
        ref={tab}
        type="button"
        autoFocus={takesFocus}
        title={locked ? name : `${name} — double-click to rename`}
        aria-pressed={active}
        onClick={onActivate}
        onDoubleClick={locked ? undefined : startRenaming}
        className={cx(
          size,
          'truncate focus-ring -outline-offset-2 transition-colors',
          active ? 'bg-fill-3 font-medium' : 'text-muted-foreground hover:bg-fill-2 hover:text-foreground',
        )}
      >
        {name || `Sheet ${number}`}
      </button>
    </ContextActions>
  )
}
