import { useId } from 'react'
import type { View } from '@/components/page/ViewSwitch'
import { cx } from '@/lib/cx'

interface ViewPillsProps {
  views: readonly View<string>[]
  value: string
  onChange: (id: string) => void
  label: string
}

/** One of a few views; with only one there is nothing to choose. */
export function ViewPills({ views, value, onChange, label }: ViewPillsProps) {
  const group = useId()
  if (views.length < 2) return null
  return (
    <div role="radiogroup" aria-label={label} className="flex shrink-0">
      {views.map(({ id, label: text, hint }) => (
        <label
          key={id}
          title={hint}
          className={cx(
            'relative flex h-7 cursor-pointer items-center rounded-pill px-2.5 text-small outline-offset-0 transition-colors has-focus-visible:outline-2 has-focus-visible:outline-primary',
            id === value ? 'bg-fill-2 font-medium' : 'text-soft-foreground hover:text-foreground',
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
