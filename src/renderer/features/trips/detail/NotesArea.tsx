import { fieldLook } from '@/components/ui/fields/Input'
import { cx } from '@/lib/cx'
import { useTypedText } from './useTypedText'

interface NotesAreaProps {
  value: string | null
  /** Gets the text once the field is left with another one. */
  onCommit: (text: string) => void
  rows?: number | undefined
  placeholder?: string | undefined
  'aria-label': string
  className?: string | undefined
}

export function NotesArea({ value, onCommit, rows = 8, className, ...props }: NotesAreaProps) {
  const { text, type, commit } = useTypedText(value ?? '', onCommit)
  return (
    <textarea
      {...props}
      rows={rows}
      value={text}
      onChange={({ target }) => type(target.value)}
      onBlur={commit}
      className={cx(fieldLook, 'block h-auto resize-y py-2', className)}
    />
  )
}
