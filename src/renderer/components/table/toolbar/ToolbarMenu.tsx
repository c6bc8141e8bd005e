/*
 * Draws toolbar buttons that open a popover menu, and a smaller list that can open inside such a
 * menu. The popover manages whether the menu is open, while the list keeps its own open state. The
 * two are linked only through the document: an open list carries `data-pick-list`, and a menu that
 * finds this attribute leaves Escape to the list. A pick closes the list and hands the item's id
 * to the caller, and nothing here closes the menu after it.
 */
import { Plus } from 'lucide-react'
import { useRef, useState, type ReactNode } from 'react'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'

interface ToolbarMenuProps {
  label: string
  title?: string | undefined
  icon: ReactNode
  /** The label beside the icon; null when there is no room. */
  visibleLabel: string | null
  active: boolean
  /** A number after the label. */
  badge: number | null
  align: 'start' | 'end'
  children: ReactNode
}

/** The filter or sort button of the toolbar, with its menu. */
export function ToolbarMenu({
  label,
  title,
  icon,
  visibleLabel,
  active,
  badge,
  align,
  children,
}: ToolbarMenuProps) {
  // The accessible name joins the parts that say something new. Label "Sort" with visible label
  // "Name" and no badge gives "Sort, Name"; label "Filter" shown as "Filter" with badge 2 gives
  // "Filter, 2", because the repeated label is dropped.
  return (
    <Popover>
      <PopoverTrigger
        aria-label={[label, visibleLabel !== label && visibleLabel, badge].filter(Boolean).join(', ')}
        title={title}
        className={cx(
          'flex h-8 max-w-64 min-w-8 items-center justify-center gap-1.5 rounded-pill border border-transparent text-small font-medium text-soft-foreground focus-ring transition-colors hover:bg-fill-2 in-data-compact:h-7 in-data-compact:min-w-7 data-[state=open]:bg-fill-3 [&>svg]:size-[15px] [&>svg]:flex-none',
          (visibleLabel !== null || badge !== null) && 'px-[11px]',
          active && 'border-active-edge bg-active-fill text-primary-strong hover:bg-active-fill',
        )}
      >
        {icon}
        {visibleLabel !== null && <span className="truncate">{visibleLabel}</span>}
        {badge !== null && (
          <span className="grid h-4 min-w-4 flex-none place-items-center rounded-pill bg-primary px-1 text-tiny text-primary-foreground tabular-nums">
            {badge}
          </span>
        )}
      </PopoverTrigger>
      <PopoverContent
        align={align}
        // A `PickList` may extend over the edges of the menu, so the menu itself must not scroll.
        className="flex w-80 flex-col overflow-visible p-2"
        // Escape closes an open `PickList` first.
        onEscapeKeyDown={(event) => document.querySelector('[data-pick-list]') && event.preventDefault()}
      >
        {children}
      </PopoverContent>
    </Popover>
  )
}

/**
 * Shared by the button that opens a `PickList` and by the items in it, so a change here affects
 * both.
 */
export const quietButtonStyles =
  'flex h-menu-row items-center gap-1.5 rounded-menu px-2 text-small text-soft-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground'

interface PickListProps {
  /** The content of the button that opens the list. */
  children: ReactNode
  /**
   * The ids serve as React keys and are what `onPick` receives, so they must be unique within the
   * list.
   */
  items: readonly { id: string; label: string }[]
  /**
   * Shown in the open list when `items` has no entries.
   */
  empty: string
  onPick: (id: string) => void
  above?: boolean | undefined
  className?: string | undefined
}

/** A small list inside a menu. It is part of the menu, not a popover, so both close together. */
export function PickList({ children, items, empty, onPick, above = false, className }: PickListProps) {
  const [open, setOpen] = useState(false)
  const opener = useRef<HTMLButtonElement>(null)
  const close = () => {
    // Focus must move while the list is still there: the focused item is about to be removed, and
    // keyboard focus would be lost with it. The opener is inside the same wrapper, so this move
    // does not count as leaving in `onBlur`.
    opener.current?.focus()
    setOpen(false)
  }
  return (
    <div
      className={cx('relative min-w-0', className)}
      onKeyDown={(event) => event.key === 'Escape' && open && close()}
      onBlur={({ currentTarget, relatedTarget }) => {
        // React's blur event bubbles, so this also runs when focus moves between items; `contains`
        // keeps the list open then. Without a `relatedTarget`, as when the window loses focus, the
        // list stays open too.
        if (relatedTarget && !currentTarget.contains(relatedTarget)) setOpen(false)
      }}
    >
      <button
        ref={opener}
        type="button"
        aria-expanded={open}
        className={cx(quietButtonStyles, 'max-w-full')}
        onClick={() => setOpen(!open)}
      >
        {children}
      </button>
      {open && (
        <div
          data-pick-list
          data-lenis-prevent
          className={cx(
            'absolute left-0 z-10 max-h-60 min-w-44 overflow-y-auto rounded-box bg-popover p-1 shadow-menu ring-1 ring-border',
            above ? 'bottom-full mb-1' : 'top-full mt-1',
          )}
        >
          {items.length === 0 && <p className="px-2 py-1.5 text-small text-muted-foreground">{empty}</p>}
          {items.map((item) => (
            <button
              key={item.id}
              type="button"
              className={cx(quietButtonStyles, 'w-full text-left -outline-offset-2')}
              onClick={() => {
                // Closing comes first so that `onPick` has the last word on focus: if it focuses
                // something else, the opener does not take the focus back.
                close()
                onPick(item.id)
              }}
            >
              {item.label}
            </button>
          ))}
        </div>
      )}
    </div>
  )
}

export const AddIcon = () => <Plus className="size-3.5 flex-none" />
