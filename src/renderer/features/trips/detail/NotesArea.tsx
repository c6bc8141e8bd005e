import { useRef } from 'react'
import { fieldLook } from '@/components/ui/fields/Input'
import { useFittedHeight } from '@/components/ui/fields/useFittedHeight'
import type { DraftField } from '@/components/page/panel/useDraft'
import { cx } from '@/lib/cx'
import { afterPress } from '@/lib/input/press'
import { useTripText } from './useTripDraft'

interface NotesAreaProps {
  /** Names the text among all of the trip. */
  part: string
  value: string | null
  limit?: DraftField['limit']
  /** Gets the text once the field is left with another one. */
  onCommit: (text: string) => void
  rows?: number | undefined
  /** As tall as its text, in place of a height that the user chooses. */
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
        fieldLook,
        'block h-auto py-2',
        fitted ? 'resize-none overflow-hidden' : 'resize-y',
        className,
      )}
    />
  )
}
