import { useLayoutEffect, useRef, type KeyboardEvent, type ReactNode } from 'react'
import { ChoiceField, ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import type { VocabularyItem } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { onEnter } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import type { Icon } from '@/lib/menu'
import { useFittedHeight } from '@/components/ui/fields/useFittedHeight'
import { TypedInput } from '@/components/ui/fields/TypedInput'
import { saveOnBlur } from '@/components/ui/fields/saveOnBlur'
import type { DraftProps } from './useDraft'

interface PanelFieldProps {
  label: ReactNode
  icon?: Icon | undefined
  /** Shown at the end of the label's line. */
  hint?: ReactNode
  className?: string | undefined
  children: ReactNode
}

/** A control with a small label above it. */
export function PanelField({ label, icon: Glyph, hint, className, children }: PanelFieldProps) {
  return (
    <div className={cx('min-w-0', className)}>
      <div className="mb-1 flex items-center gap-1.5 text-label text-muted-foreground">
        {Glyph && <Glyph className="size-3.5 shrink-0" />}
        <span className="min-w-0 flex-1 truncate">{label}</span>
        {hint && <span className="max-w-2/3 shrink-0 truncate">{hint}</span>}
      </div>
      {children}
    </div>
  )
}

/**
 * For controls without a border: their text is aligned with the labels, and their background on hover is a little
 * wider.
 */
export const borderlessStyles = '-ml-1.5 h-7 min-h-7 w-[calc(100%+6px)]'

/** Two short fields side by side. */
export function PanelPair({ children }: { children: ReactNode }) {
  return <div className="grid grid-cols-2 gap-x-4 *:min-w-0">{children}</div>
}

interface GrowingTextProps extends DraftProps {
  'aria-label': string
  /** Enter starts a new line instead of leaving the field. */
  multiline?: boolean | undefined
  rows?: number | undefined
  onFocus?: (() => void) | undefined
  placeholder?: string | undefined
  className?: string | undefined
}

interface LineTextProps extends DraftProps {
  'aria-label': string
  'aria-invalid'?: boolean | undefined
  placeholder?: string | undefined
}

/** A field without a border for a short text. */
export function LineText({ onChange, onCommit, ...props }: LineTextProps) {
  return (
    <TypedInput
      {...props}
      onChange={(event) => onChange(event.target.value)}
      {...saveOnBlur(onCommit)}
      className={cx(
        borderlessStyles,
        'rounded-control bg-transparent px-1.5 pb-0.5 tabular-nums focus-ring-field transition placeholder:text-small hover:bg-fill-2 hover:inset-ring hover:inset-ring-border aria-invalid:inset-ring aria-invalid:inset-ring-danger',
      )}
    />
  )
}

/** A text area that is as high as its text. */
export function GrowingText({
  value,
  onChange,
  onCommit,
  multiline = false,
  rows = 1,
  className,
  ...props
}: GrowingTextProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  useFittedHeight(field, value)
  useLayoutEffect(() => {
    const area = field.current
    if (!area) return
    // React copies every letter to `defaultValue`, after which browsers undo typing letter by letter. This property
    // hides the copy from the browser.
    Object.defineProperty(area, 'defaultValue', { value: area.defaultValue, writable: true })
    // With autofocus, browsers put the cursor before the text.
    if (area === document.activeElement) area.setSelectionRange(area.value.length, area.value.length)
  }, [])
  const leave = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (!multiline) onEnter(() => event.currentTarget.blur())(event)
  }
  return (
    <textarea
      {...props}
      ref={field}
      value={value}
      rows={rows}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={leave}
      onBlur={() => afterPress(onCommit)}
      className={cx('block w-full resize-none overflow-hidden bg-transparent outline-none', className)}
    />
  )
}

type NotesTextProps = Omit<GrowingTextProps, 'multiline' | 'className'>

/** A text area for more than one line. */
export const NotesText = (props: NotesTextProps) => (
  <GrowingText
    {...props}
    multiline
    className="rounded-field border border-border-strong px-[11px] py-2 text-small focus-ring-field"
  />
)

interface VocabularyFieldProps {
  label: string
  /** The plural, such as "tags". */
  noun: string
  placeholder: string
  options: readonly VocabularyItem[]
  value: readonly string[]
  onChange: (ids: string[]) => void
  onOpenSettings: () => void
}

/** The tags, categories or genres of a row. */
export function VocabularyField({
  label,
  noun,
  placeholder,
  options,
  value,
  onChange,
  onOpenSettings,
}: VocabularyFieldProps) {
  return (
    <PanelField label={label}>
      <ChoiceField
        multi
        aria-label={label}
        className={cx(borderlessStyles, 'h-auto py-0.5')}
        options={options}
        value={value}
        onChange={onChange}
        placeholder={placeholder}
        empty={`No ${noun} on this page yet.`}
        onClear={value.length > 0 ? () => onChange([]) : undefined}
        footer={<ManageChoicesLink label={`Edit ${noun} in page settings`} onOpenSettings={onOpenSettings} />}
      />
    </PanelField>
  )
}
