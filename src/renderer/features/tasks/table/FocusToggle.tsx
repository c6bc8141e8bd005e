/*
 * Shows a pressed or unpressed button for whether a task needs focus, and leaves the change itself
 * to `onToggle`.
 */
import { cx } from '@/lib/cx'
import { FocusIcon } from '@/workspace/pageGlyphs'

interface FocusToggleProps {
  on: boolean
  locked: boolean
  onToggle: () => void
}

export function FocusToggle({ on, locked, onToggle }: FocusToggleProps) {
  // Serves as the tooltip just while the toggle is off.
  const offer = locked ? 'This page is locked' : 'Send this to the Focus page'
  return (
    <button
      type="button"
      aria-label={on ? 'Remove from Focus' : 'Mark as needing focus'}
      aria-pressed={on}
      aria-disabled={locked || undefined}
      title={on ? 'Shows on the Focus page' : offer}
      className={cx(
        'grid size-7 place-items-center rounded-menu text-faint focus-ring transition-colors aria-disabled:opacity-50',
        !locked && 'hover:bg-fill-2 hover:text-foreground',
        on && 'text-primary-strong hover:text-primary-strong',
      )}
      onClick={(event) => {
        // Keeps the click from also reaching handlers on the surrounding cell or row.
        event.stopPropagation()
        // The button stays clickable when `aria-disabled`, so the lock has to be enforced here.
        if (!locked) onToggle()
      }}
    >
      <FocusIcon className="size-4" />
    </button>
  )
}
