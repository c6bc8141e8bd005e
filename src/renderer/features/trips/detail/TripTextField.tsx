import { GrowingText } from '@/components/page/panel/panelFields'
import type { DraftField } from '@/components/page/panel/useDraft'
import { cx } from '@/lib/cx'
import { useTripText } from './useTripDraft'

interface TripTextFieldProps {
  /** Identifies the draft of this text among those of the trip. */
  part: string
  value: string | null
  limit?: DraftField['limit']
  /** Called when the field loses the focus, if the text has changed. The text is not trimmed. */
  onCommit: (text: string) => void
  'aria-label': string
  placeholder?: string | undefined
  autoFocus?: boolean | undefined
  className?: string | undefined
}

/** A text field whose border shows only on hover. */
export function TripTextField({
  part,
  value,
  limit,
  onCommit,
  autoFocus = false,
  className,
  ...props
}: TripTextFieldProps) {
  const text = useTripText(part, value ?? '', onCommit, limit)
  return (
    <GrowingText
      {...props}
      {...text}
      autoFocus={autoFocus || text.autoFocus}
      // Pasted text may have several lines.
      onChange={(typed) => text.onChange(typed.replace(/\s*\n\s*/g, ' '))}
      className={cx(
        '-mx-1.5 min-w-0 rounded-control px-1.5 py-1 focus-ring-field transition placeholder:text-muted-foreground hover:bg-fill-2 hover:inset-ring hover:inset-ring-border',
        className,
      )}
    />
  )
}
