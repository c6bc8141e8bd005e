import { useRef } from 'react'
import { fieldStyles } from '@/components/ui/fields/Input'
import { useFittedHeight } from '@/components/ui/fields/useFittedHeight'
import type { DraftField } from '@/components/page/panel/useDraft'
import { cx } from '@/lib/cx'
import { afterPress } from '@/lib/input/press'
import { useTripText } from './useTripDraft'

interface NotesAreaProps {
  /** Identifies the draft of this text among those of the trip. */
  part: string
  value: string | null
  limit?: DraftField['limit']
  /** Called when the field loses the focus, if the text has changed. */
  onCommit: (text: string) => void
  rows?: number | undefined
  /** Fits the height to the text. Otherwise the user can resize the field. */
  fitted?: boolean | undefined
  readOnly?: boolean | undefined
  placeholder?: string | undefined
  'aria-label': string
  className?: string | undefined
}

export function NotesArea({
  part,
  value,
  limit,
  onCommit,
  rows = 8,
  fitted = false,
  className,
  ...props
}: NotesAreaProps) {
  const text = useTripText(part, value ?? '', onCommit, limit)
  const field = useRef<HTMLTextAreaElement>(null)
  useFittedHeight(field, text.value, fitted)
  return (
    <textarea
      {...props}
      ref={field}
      rows={rows}
      data-limit={text['data-limit']}
      data-lenis-prevent={fitted ? undefined : true}
      value={text.value}
      autoFocus={text.autoFocus}
      onChange={({ target }) => text.onChange(target.value)}
      onBlur={() => afterPress(text.onCommit)}
      className={cx(
        fieldStyles,
        'block h-auto py-2',
        fitted ? 'resize-none overflow-hidden' : 'resize-y',
        className,
      )}
    />
  )
}
