/*
 * Shows a row of tabs for switching between views. The caller holds the selected id: clicks and
 * arrow keys only report the new one through `onChange`, and the row changes when `value` does.
 */
import type { KeyboardEvent } from 'react'
import { cx } from '@/lib/cx'
import type { Icon } from '@/lib/menu'

export interface View<Id extends string> {
  id: Id
  label: string
  icon?: Icon | undefined
  /** The tooltip. */
  hint?: string | undefined
}

interface ViewSwitchProps<Id extends string> {
  views: readonly View<Id>[]
  value: Id
  onChange: (id: Id) => void
  label: string
  className?: string | undefined
}

export function ViewSwitch<Id extends string>({
  views,
  value,
  onChange,
  label,
  className,
}: ViewSwitchProps<Id>) {
  // Left and right select the neighbouring view at once and wrap around at the ends. Other keys
  // give no step and keep their default action.
  const move = (event: KeyboardEvent<HTMLDivElement>) => {
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key]
    const at = views.findIndex(({ id }) => id === value)
    // Adding the length keeps the index from going negative: with three views, left from the first
    // gives (0 - 1 + 3) % 3 = 2, the last.
    const next = step && views[(at + step + views.length) % views.length]
    if (!next) return
    event.preventDefault()
    onChange(next.id)
    // Focus has to follow the selection, since only the selected tab can be reached with Tab. The
    // buttons are in the order of `views`, so the index fits both.
    const tabs = event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]')
    tabs[views.indexOf(next)]?.focus()
  }
  return (
    <div
      role="tablist"
      aria-label={label}
      onKeyDown={move}
      className={cx('flex w-max max-w-full gap-0.5 overflow-x-auto rounded-field bg-fill-2 p-0.5', className)}
    >
      {views.map(({ id, label: text, icon: Glyph, hint }) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === value}
          tabIndex={id === value ? 0 : -1}
          title={hint}
          onClick={() => onChange(id)}
          className={cx(
            'flex h-[30px] shrink-0 items-center gap-2 rounded-menu px-3 text-small focus-ring -outline-offset-2 transition-colors',
            id === value
              ? 'font-medium raised text-foreground'
              : 'text-soft-foreground hover:text-foreground',
          )}
        >
          {Glyph && <Glyph className="size-[15px]" />}
          {text}
        </button>
      ))}
    </div>
  )
}
