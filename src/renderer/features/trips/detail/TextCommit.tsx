import type { ComponentProps } from 'react'
import { writeOnLeaving } from '@/components/ui/fields/writeOnLeaving'
import type { DraftField } from '@/components/page/panel/useDraft'
import { cx } from '@/lib/cx'
import { useTripText } from './useTripDraft'

interface TextCommitProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  /** Names the text among all of the trip. */
  part: string
  value: string | null
  limit?: DraftField['limit']
  /** Gets the text as it was typed, once the field is left with another one. */
  onCommit: (text: string) => void
}

/** A line of text without an edge, until it is pointed at. */
export function TextCommit({
  part,
  value,
  limit,
  onCommit,
  autoFocus,
  className,
  ...props
}: TextCommitProps) {
  const text = useTripText(part, value ?? '', onCommit, limit)
  return (
    <input
      autoComplete="off"
      {...props}
      data-limit={text['data-limit']}
      value={text.value}
      autoFocus={autoFocus || text.autoFocus}
      onChange={({ target }) => text.onChange(target.value)}
      {...writeOnLeaving(text.onCommit)}
      className={cx(
        '-mx-1.5 h-7 min-w-0 rounded-control bg-transparent px-1.5 text-ellipsis focus-ring-field transition placeholder:text-muted-foreground hover:bg-fill-2 hover:inset-ring hover:inset-ring-border',
        className,
      )}
    />
  )
}
