import { LiveInput } from '@/components/ui/fields/LiveInput'
import { asPercent, sanitisePercent } from '@/lib/percent'

interface PercentInputProps {
  label: string
  title?: string | undefined
  /** The value that was set by hand, from 0 to 1. */
  value: number | null
  /** The computed value, from 0 to 1; null if it is unknown. */
  computed: number | null
  onWrite: (percent: string, undoGroup: object) => void
}

/** A percentage that is computed unless the user types one. */
export function PercentInput({ label, title, value, computed, onWrite }: PercentInputProps) {
  return (
    <span
      title={title}
      className="flex shrink-0 items-center rounded-menu pr-1 font-display focus-within:bg-fill-2 hover:bg-fill-2"
    >
      <LiveInput
        aria-label={label}
        inputMode="numeric"
        value={value === null ? '' : String(asPercent(value))}
        placeholder={computed === null ? '—' : String(asPercent(computed))}
        sanitise={sanitisePercent}
        onWrite={onWrite}
        className="h-7 w-7 bg-transparent text-right font-medium tabular-nums outline-none placeholder:font-normal placeholder:text-muted-foreground"
      />
      <span aria-hidden className="pl-1 text-small text-muted-foreground">
        %
      </span>
    </span>
  )
}
