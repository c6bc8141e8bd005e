/*
 * Lets the user choose an icon and its colour for a page in a popover with a search field, a row
 * of colours and a grid of icons. The search text is the panel's own state and decides which
 * groups the grid gets. The choice itself is not kept here: what is marked as chosen comes from
 * `page`, and each pick goes straight to `onPick`. Picking an icon or resetting closes the popover
 * too, while picking a colour leaves it open. In the grid, one icon at a time can be reached by
 * Tab, and the arrow keys move between rows worked out from the groups.
 */
import { RotateCcw, Search } from 'lucide-react'
import { useRef, useState, type KeyboardEvent, type RefObject } from 'react'
import { ICON_COLORS } from '@/lib/colors'
import { cx } from '@/lib/cx'
import type { IconRef } from '@/workspace/types'
import { useFocusReturn } from '@/components/ui/layers/useFocusReturn'
import { ICON_GROUPS, type IconGroup } from './iconGroups'
import { iconColorStyle, iconLabel, resolveIcon } from './PageIcon'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/layers/Popover'
import { counted } from '@/lib/counted'

/** All groups, or a single group with the icons whose name contains the query. */
function search(query: string): readonly IconGroup[] {
  // `iconLabel` returns lower case, so the query must be lower case too: " Rocket " is searched as
  // "rocket".
  const text = query.trim().toLowerCase()
  if (!text) return ICON_GROUPS
  // The label is searched, not the id: "alarm c" finds `lucide:AlarmClock`, while "alarmclock"
  // does not. Names of groups are not searched.
  const hits = ICON_GROUPS.flatMap(({ ids }) => ids).filter((id) => iconLabel(id).includes(text))
  // An empty list rather than a group without icons, since the grid shows its "No icon matches"
  // text when there are no groups.
  if (hits.length === 0) return []
  return [{ label: counted(hits.length, 'result'), ids: hits }]
}

interface IconPanelProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The button that the panel opens next to. */
  trigger: RefObject<HTMLElement | null>
  /**
   * The icon may have a colour but no id, when the page keeps the icon of its type in another
   * colour.
   */
  page: { icon?: IconRef | null | undefined }
  onPick: (value: IconRef | null) => void
  align?: 'start' | 'center' | 'end' | undefined
}

export function IconPanel({ open, onOpenChange, trigger, page, onPick, align = 'start' }: IconPanelProps) {
  const [query, setQuery] = useState('')
  const field = useRef<HTMLInputElement>(null)
  const { handlers } = useFocusReturn(() => trigger.current)
  // A page without an icon and an icon without a colour both give null here, which is then
  // compared with the ids of the colours.
  const { id, color = null } = page.icon ?? {}
  // `onPick` gets the whole value, so the present id is passed along. Without one, the key is left
  // out and the result is just `{ color: 'teal' }`.
  const pickColor = (next: string | null) => onPick(id === undefined ? { color: next } : { id, color: next })

  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      <PopoverAnchor virtualRef={trigger} />
      <PopoverContent
        {...handlers}
        align={align}
        aria-label="Icon"
        className="flex w-84 flex-col p-0"
        // The trigger may be in a row that reacts to clicks and drags.
        onPointerDown={(event) => event.stopPropagation()}
        onClick={(event) => event.stopPropagation()}
        // A rename field around the trigger may take the focus. Only a press outside closes the picker.
        onFocusOutside={(event) => event.preventDefault()}
        onOpenAutoFocus={(event) => {
          // Keeps Radix from placing the focus itself, so that typing starts a search at once.
          event.preventDefault()
          field.current?.focus()
        }}
      >
        <div className="flex items-center gap-2 border-b border-border py-1.5 pr-1.5 pl-3">
          <Search className="size-4 shrink-0 text-muted-foreground" />
          <input
            ref={field}
            value={query}
            onChange={(event) => setQuery(event.target.value)}
            placeholder="Search icons"
            aria-label="Search icons"
            className="h-8 min-w-0 flex-1 bg-transparent text-small outline-none"
          />
          <button
            type="button"
            title="Reset to the page type's icon"
            onClick={() => {
              // Null drops the colour together with the icon.
              onPick(null)
              onOpenChange(false)
            }}
            className="flex h-7 items-center gap-1.5 rounded-menu px-2 text-label text-soft-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground"
          >
            <RotateCcw className="size-3.5" />
            Reset
          </button>
        </div>
        <div className="flex justify-between px-3 py-2.5">
          {ICON_COLORS.map((entry) => (
            <button
              key={entry.label}
              type="button"
              title={entry.label}
              aria-label={entry.label}
              aria-pressed={entry.id === color}
              onClick={() => pickColor(entry.id)}
              className={cx(
                'swatch size-5 rounded-pill focus-ring transition-transform hover:scale-110',
                entry.id === color && 'outline-primary focus-visible:ring-2 focus-visible:ring-foreground',
              )}
              style={{ background: iconColorStyle(entry.id) ?? 'currentColor' }}
            />
          ))}
        </div>
        <IconGrid
          groups={search(query)}
          query={query}
          selectedId={id}
          color={color}
          onPick={(next) => {
            // The colour has to be repeated, or a new icon would lose it.
            onPick({ id: next, color })
            onOpenChange(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}

/**
 * Has to equal the `grid-cols-9` of the grid below, or the up and down arrows would land in the
 * wrong column.
 */
const COLUMNS = 9

/** The icon that a key moves to. Every group starts on a new row. */
function iconAt(groups: readonly IconGroup[], from: string, key: string): string | undefined {
  // Cuts each group into rows as they appear on screen. A group of 10 icons gives a row of 9 and a
  // row of 1.
  const rows = groups.flatMap(({ ids }) =>
    Array.from({ length: Math.ceil(ids.length / COLUMNS) }, (_, row) =>
      ids.slice(row * COLUMNS, (row + 1) * COLUMNS),
    ),
  )
  // Left and right run through this flat list, so they cross from one row or group into the next.
  const all = rows.flat()
  const at = all.indexOf(from)
  const row = rows.findIndex((ids) => ids.includes(from))
  // The icon in the same column of another row, or the last one if that row is shorter: down from
  // column 1 into a row of one icon gives that icon. Above the first and below the last row, the
  // default empty list gives undefined.
  const inRow = (ids: readonly string[] = []) => ids[rows[row]?.indexOf(from) ?? 0] ?? ids.at(-1)
  const targets: Record<string, string | undefined> = {
    ArrowRight: all[at + 1],
    ArrowLeft: all[at - 1],
    ArrowDown: inRow(rows[row + 1]),
    ArrowUp: inRow(rows[row - 1]),
    Home: all[0],
    End: all.at(-1),
  }
  // Undefined for other keys and for a step beyond the first or last icon.
  return targets[key]
}

interface IconGridProps {
  groups: readonly IconGroup[]
  query: string
  selectedId?: string | null | undefined
  color?: string | null | undefined
  onPick: (id: string) => void
}

function IconGrid({ groups, query, selectedId, color, onPick }: IconGridProps) {
  // The last icon that had the focus. Tab returns to it, and the arrow keys start from it.
  const [lastFocused, setLastFocused] = useState(selectedId)
  const ids = groups.flatMap((group) => group.ids)
  // A search may have removed the icon that last had the focus. The first one then takes its
  // place, so that Tab can still reach the grid. With no icons at all this is undefined.
  const stop = ids.find((id) => id === lastFocused) ?? ids[0]
  const move = (event: KeyboardEvent<HTMLElement>) => {
    // Undefined leaves the key to the browser, so Tab and Enter work as usual.
    const next = stop && iconAt(groups, stop, event.key)
    if (!next) return
    // The arrow keys, Home and End would otherwise scroll the list as well.
    event.preventDefault()
    // The buttons are found by position, so they have to match `ids` in number and order. The
    // focus then updates `lastFocused` through `onFocus`, which moves the tab stop along.
    event.currentTarget.querySelectorAll('button')[ids.indexOf(next)]?.focus()
  }
  return (
    <div
      onKeyDown={move}
      data-lenis-prevent
      className="max-h-70 overflow-y-auto overscroll-contain border-t border-border px-2 pb-2"
    >
      {groups.length === 0 && (
        <p className="px-1 py-6 text-center text-small text-muted-foreground">No icon matches “{query}”.</p>
      )}
      {groups.map((group) => (
        <section key={group.label} aria-label={group.label}>
          <h3 className="px-1 pt-3 pb-1 text-label font-medium text-muted-foreground">{group.label}</h3>
          <div className="grid grid-cols-9 gap-0.5">
            {group.ids.map((id) => {
              const Glyph = resolveIcon(id)
              return (
                Glyph && (
                  <button
                    key={id}
                    type="button"
                    title={iconLabel(id)}
                    aria-label={iconLabel(id)}
                    aria-pressed={id === selectedId}
                    tabIndex={id === stop ? 0 : -1}
                    onFocus={() => setLastFocused(id)}
                    onClick={() => onPick(id)}
                    className={cx(
                      'grid aspect-square place-items-center rounded-menu focus-ring transition-colors hover:bg-fill-2',
                      id === selectedId && 'bg-fill-3',
                    )}
                    style={{ color: iconColorStyle(color) }}
                  >
                    <Glyph className="size-4.5" />
                  </button>
                )
              )
            })}
          </div>
        </section>
      ))}
    </div>
  )
}
