/*
 * Draws the views as pills over visually hidden radio inputs, so the browser handles the arrow
 * keys and the single choice. It keeps no choice of its own: `value` decides which pill is
 * checked, and a click only reports the id.
 */
import { useId } from 'react'
import type { View } from '@/components/page/ViewSwitch'
import { cx } from '@/lib/cx'

interface ViewPillsProps {
  views: readonly View<string>[]
  value: string
  onChange: (id: string) => void
  label: string
  /** Shows a frame around the pills. Only needed outside of a widget's header. */
  framed?: boolean | undefined
}

/** A choice between a few views. Renders nothing if there is only one. */
export function ViewPills({ views, value, onChange, label, framed = false }: ViewPillsProps) {
  // Gives the radio inputs a `name` of their own, as groups with the same name on one page would
  // uncheck each other.
  const group = useId()
  // Comes after `useId`, since hooks must run in every render.
  if (views.length < 2) return null
  return (
    <div
      role="radiogroup"
      aria-label={label}
      className={cx('flex shrink-0', framed && 'gap-0.5 rounded-field bg-fill-2 p-0.5')}
    >
      {views.map(({ id, label: text, hint }) => (
        <label
          key={id}
          title={hint}
          className={cx(
            'relative flex h-7 cursor-pointer items-center text-small whitespace-nowrap transition-colors has-focus-visible:outline-2 has-focus-visible:outline-primary',
            framed ? 'rounded-menu px-2.5' : 'rounded-pill px-2',
            id === value
              ? cx('font-medium', framed ? 'raised' : 'bg-fill-3')
              : 'text-soft-foreground hover:text-foreground',
          )}
        >
          <input
            type="radio"
            name={group}
            className="sr-only"
            checked={id === value}
            onChange={() => onChange(id)}
          />
          {text}
        </label>
      ))}
    </div>
  )
}
