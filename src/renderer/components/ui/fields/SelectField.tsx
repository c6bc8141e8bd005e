/*
 * Shows the label of the chosen option on a button, and opens a list in which an option can be
 * picked. The parent owns the value, while the open state and the search text live here. The
 * search text narrows the options to those whose label contains it, and the list is drawn from
 * that result. Picking an option reports its id and then closes the list, and closing resets the
 * search. Key presses within the popover go to the shared list handler.
 */
import { Check, ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { moveInList } from '@/components/ui/layers/listKeys'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { fieldStyles, Input } from './Input'

interface SelectOption<Id> {
  id: Id
  label: string
  /**
   * Drawn only where it differs from that of the option shown just before, so options of one group
   * have to be adjacent. A group that is interrupted gets its heading twice.
   */
  heading?: string | undefined
  note?: string | undefined
}

interface SelectFieldProps<Id> {
  options: readonly SelectOption<Id>[]
  value: Id | null | undefined
  onChange: (id: Id) => void
  searchable?: boolean | undefined
  /**
   * Also changes the width of the list: with a class it grows with its content and is at least as
   * wide as the button, without one both have the same fixed width.
   */
  className?: string | undefined
  'aria-label'?: string | undefined
}

/** A button that opens a list of options. The list can have a search field. */
export function SelectField<Id extends string | number | boolean>({
  options,
  value,
  onChange,
  searchable = false,
  className,
  'aria-label': name,
}: SelectFieldProps<Id>) {
  const [open, setOpen] = useState(false)
  const [query, setQuery] = useState('')
  // Undefined for null and for an id that no option has; the button then shows the muted
  // placeholder.
  const chosen = options.find(({ id }) => id === value)
  const text = query.trim().toLowerCase()
  // A blank search keeps all options, because each label includes the empty text.
  const shown = options.filter(({ label }) => label.toLowerCase().includes(text))
  // Used by the popover and by a picked option, so that both ways of closing clear the search and
  // the next opening starts with the full list.
  const change = (next: boolean) => {
    setOpen(next)
    if (!next) setQuery('')
  }

  return (
    <Popover open={open} onOpenChange={change}>
      <PopoverTrigger
        aria-label={name && `${name}, ${chosen?.label ?? 'Select…'}`}
        className={cx(fieldStyles, 'flex h-8 w-56 items-center gap-2 rounded-control text-small', className)}
      >
        <span className={cx('min-w-0 flex-1 truncate text-left', !chosen && 'text-muted-foreground')}>
          {chosen?.label ?? 'Select…'}
        </span>
        <ChevronDown className="size-3.5 shrink-0 text-muted-foreground" />
      </PopoverTrigger>
      <PopoverContent
        align="end"
        onKeyDown={moveInList}
        className={cx(
          'flex flex-col p-1',
          className ? 'w-auto min-w-(--radix-popover-trigger-width)' : 'w-56',
        )}
      >
        {searchable && (
          <Input
            value={query}
            onChange={(event) => setQuery(event.target.value)}
            placeholder="Search"
            aria-label="Filter the list"
            className="mb-1 h-8 shrink-0 rounded-control text-small"
          />
        )}
        <div data-lenis-prevent className="max-h-64 overflow-y-auto overscroll-contain">
          {shown.length === 0 && (
            <p className="px-2 py-1.5 text-small text-muted-foreground">Nothing matches.</p>
          )}
          {shown.map((option, index) => {
            const current = option.id === value
            return (
              <div key={String(option.id)}>
                {option.heading && option.heading !== shown[index - 1]?.heading && (
                  <p className="px-2 pt-2 pb-1 text-tiny font-medium tracking-wide text-muted-foreground uppercase">
                    {option.heading}
                  </p>
                )}
                <button
                  type="button"
                  data-option
                  aria-pressed={current}
                  onClick={() => {
                    // Called for the current option too, so the parent may receive the id it
                    // already has.
                    onChange(option.id)
                    change(false)
                  }}
                  className={cx(
                    'flex h-menu-row w-full items-center gap-2 rounded-menu px-2 text-left text-small focus-ring -outline-offset-2 transition-colors hover:bg-fill-2',
                    text && index === 0 && 'bg-fill-2',
                  )}
                >
                  <span
                    className={cx('min-w-0 flex-1 truncate', current && 'font-medium text-primary-strong')}
                  >
                    {option.label}
                  </span>
                  {option.note && (
                    <span className="shrink-0 text-label text-muted-foreground">{option.note}</span>
                  )}
                  <Check className={cx('size-4 shrink-0 text-primary-strong', !current && 'invisible')} />
                </button>
              </div>
            )
          })}
        </div>
      </PopoverContent>
    </Popover>
  )
}
