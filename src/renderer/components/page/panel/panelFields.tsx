import { useLayoutEffect, useRef, type KeyboardEvent, type ReactNode } from 'react'
import { ChoiceField, ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import type { VocabularyItem } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { onEnter } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import type { Icon } from '@/lib/menu'
import { useFittedHeight } from '@/components/ui/fields/useFittedHeight'
import { TypedInput } from '@/components/ui/fields/TypedInput'
import { writeOnLeaving } from '@/components/ui/fields/writeOnLeaving'
import type { DraftProps } from './useDraft'

interface PanelFieldProps {
  label: ReactNode
  icon?: Icon | undefined
  /** At the other end of the label's line. */
  hint?: ReactNode
  className?: string | undefined
  children: ReactNode
}

/** A small label above its control. */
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

/** For controls without an edge: their text stands where the labels do, their hover reaches out a little. */
export const edgeless = '-ml-1.5 h-7 min-h-7 w-[calc(100%+6px)]'

/** Two short fields side by side. */
export function PanelPair({ children }: { children: ReactNode }) {
  return <div className="grid grid-cols-2 gap-x-4 *:min-w-0">{children}</div>
}

interface GrowingTextProps extends DraftProps {
  'aria-label': string
  /** Enter starts a new line and does not leave the field. */
  lines?: boolean | undefined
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

/** A short text in a field without an edge. */
export function LineText({ onChange, onCommit, ...props }: LineTextProps) {
  return (
    <TypedInput
      {...props}
      onChange={(event) => onChange(event.target.value)}
      {...writeOnLeaving(onCommit)}
      className={cx(
        edgeless,
        'rounded-control bg-transparent px-1.5 pb-0.5 tabular-nums focus-ring-field transition placeholder:text-small hover:bg-fill-2 hover:inset-ring hover:inset-ring-border aria-invalid:inset-ring aria-invalid:inset-ring-danger',
      )}
    />
  )
}

/** A text that is as tall as what it holds. */
export function GrowingText({
  value,
  onChange,
  onCommit,
  lines = false,
  rows = 1,
  className,
  ...props
}: GrowingTextProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  useFittedHeight(field, value)
  useLayoutEffect(() => {
    const area = field.current
    if (!area) return
    // React repeats every letter in the default value, which for the browser ends a run of typing: undo would take
    // back letter by letter. This one reaches React only.
    Object.defineProperty(area, 'defaultValue', { value: area.defaultValue, writable: true })
    // Typing goes on where it ended.
    if (area === document.activeElement) area.setSelectionRange(area.value.length, area.value.length)
  }, [])
  const leave = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (!lines) onEnter(() => event.currentTarget.blur())(event)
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

type NotesTextProps = Omit<GrowingTextProps, 'lines' | 'className'>

/** Room for more than a line. */
export const NotesText = (props: NotesTextProps) => (
  <GrowingText
    {...props}
    lines
    className="rounded-field border border-border-strong px-[11px] py-2 text-small focus-ring-field"
  />
)

interface VocabularyFieldProps {
  label: string
  /** What several of them are called: "tags". */
  noun: string
  placeholder: string
  options: readonly VocabularyItem[]
  value: readonly string[]
  onChange: (ids: string[]) => void
  onOpenSettings: () => void
}

/** What a row is filed under. */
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
        className={cx(edgeless, 'h-auto py-0.5')}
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
