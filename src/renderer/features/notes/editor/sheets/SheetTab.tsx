import { useEffect, useRef, useState } from 'react'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import type { MenuItem } from '@/lib/menu'
import type { Sheet } from '../../model'

interface SheetTabProps {
  sheet: Sheet
  place: number
  active: boolean
  locked: boolean
  /** What its menu offers besides another name. */
  items: readonly MenuItem[]
  onActivate: () => void
  onRename: (name: string) => void
}

const size = 'h-8 w-32 shrink-0 rounded-control px-3 text-center'

export function SheetTab({ sheet, place, active, locked, items, onActivate, onRename }: SheetTabProps) {
  const { name } = sheet
  const [renaming, setRenaming] = useState(false)
  const tab = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    const strip = tab.current?.parentElement
    if (!active || !strip || !tab.current) return
    // Only the strip: the page must not move.
    const [own, box] = [tab.current.getBoundingClientRect(), strip.getBoundingClientRect()]
    strip.scrollLeft += Math.min(0, own.left - box.left) + Math.max(0, own.right - box.right)
  }, [active])

  if (renaming) {
    return (
      <RenameField
        name={name}
        onEnd={(next) => {
          setRenaming(false)
          if (next !== null) onRename(next)
        }}
      />
    )
  }
  const rename = () => setRenaming(true)
  return (
    <ContextActions items={[{ id: 'rename', label: 'Rename', onSelect: rename }, ...items]} disabled={locked}>
      <button
        ref={tab}
        type="button"
        title={locked ? name : `${name} — double-click to rename`}
        aria-pressed={active}
        onClick={onActivate}
        onDoubleClick={locked ? undefined : rename}
        className={cx(
          size,
          'truncate focus-ring -outline-offset-2 transition-colors',
          active ? 'bg-fill-3 font-medium' : 'text-muted-foreground hover:bg-fill-2 hover:text-foreground',
        )}
      >
        {name || `Sheet ${place}`}
      </button>
    </ContextActions>
  )
}

/** `onEnd` gets the name, or null when the old one stays. */
function RenameField({ name, onEnd }: { name: string; onEnd: (name: string | null) => void }) {
  const field = useRef<HTMLInputElement>(null)
  useEffect(() => {
    // The menu that it was chosen from gives the focus back when it has closed.
    const timer = setTimeout(() => field.current?.select())
    return () => clearTimeout(timer)
  }, [])
  return (
    <input
      ref={field}
      autoFocus
      defaultValue={name}
      aria-label="Name of the sheet"
      onBlur={({ target }) => onEnd(target.value)}
      onKeyDown={(event) => {
        if (isComposing(event) || !['Enter', 'Escape'].includes(event.key)) return
        // The key presses nothing else, such as a button of the question that a change brings up.
        event.preventDefault()
        if (event.key === 'Enter') event.currentTarget.blur()
        else onEnd(null)
      }}
      className={cx(size, 'bg-card inset-ring inset-ring-border-strong focus-ring-field')}
    />
  )
}
