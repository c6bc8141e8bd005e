import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react'
import { isTooLong, LIMITS } from '../../../../shared/limits.ts'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { writeTyped } from '@/lib/input/writeTyped'
import { changesRow } from './changesRow'
import { showCell } from './showCell'
import type { CellExit, FieldSpec } from '@/components/table/types'

interface FieldEditorProps<Row extends object, Patch extends object> {
  field: FieldSpec<Row, Patch>
  row: Row
  /** The accessible name of the input. */
  label: string
  /**
   * Whether Escape saves the text if the field was empty before. Used for the name of a new row that is not removed
   * when it stays empty.
   */
  savesOnEscape?: boolean | undefined
  onCommit: (patch: Patch) => void
  onClose: (exit: CellExit) => void
  /** Called with 1 on Tab and with -1 on Shift+Tab. */
  onMove: (delta: 1 | -1) => void
}

/** A single-line input drops line breaks, which would join words. They are shown, and can be typed, as this sign. */
const BREAK = ' ↵ '
const asSingleLine = (text: string) => text.replace(/\r?\n/g, BREAK)
const withLineBreaks = (line: string) => line.replace(/ ?↵ ?/g, '\n')

/**
 * A text input that covers its cell, or another positioned parent. Enter, Tab and blur commit the text once; Escape
 * discards it.
 */
export function FieldEditor<Row extends object, Patch extends object>({
  field,
  row,
  label,
  savesOnEscape = false,
  onCommit,
  onClose,
  onMove,
}: FieldEditorProps<Row, Patch>) {
  const [text, setText] = useState(() => asSingleLine(field.read(row)))
  const [refused, setRefused] = useState(false)
  const input = useRef<HTMLInputElement>(null)
  const typed = useRef(false)
  const done = useRef(false)

  useLayoutEffect(() => {
    const element = input.current
    showCell(element)
    element?.focus({ preventScroll: true })
    // A lone 0 is selected, so that typing replaces it.
    element?.setSelectionRange(element.value === '0' ? 0 : element.value.length, element.value.length)
    // Browsers do not scroll to the caret at the end of a long text.
    if (element) element.scrollLeft = element.scrollWidth
  }, [])

  const { limit = 'line' } = field
  const maxLength = limit ? LIMITS[limit] : undefined
  const isLong = () => typed.current && isTooLong(withLineBreaks(text), maxLength)
  /** Whether the field cannot parse the text, such as "later" for a time. */
  const isUnreadable = () =>
    typed.current && text.trim() !== '' && Object.keys(field.write(withLineBreaks(text), row)).length === 0

  const commit = () => {
    if (done.current) return
    done.current = true
    // Without typing nothing is written: the text may be less exact than the value, such as a third in per cent.
    if (!typed.current) return
    const patch = field.write(withLineBreaks(text), row)
    if (changesRow(field, patch, row)) writeTyped(() => onCommit(patch))
  }

  // When the page is left by keyboard, the field unmounts without a blur event.
  const saveBeforeUnmount = useEffectEvent(() => {
    if (typed.current) commit()
  })
  useEffect(() => () => saveBeforeUnmount(), [])

  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    if (isComposing(event) || !['Escape', 'Enter', 'Tab'].includes(event.key)) return
    if (event.key === 'Escape') {
      event.stopPropagation()
      if (savesOnEscape && !field.read(row) && !isLong()) commit()
      done.current = true
    } else {
      event.preventDefault()
      const isPlainText = limit === 'line' && !field.inputMode
      if (event.key === 'Enter' && event.shiftKey && isPlainText) return
      if (isLong() || isUnreadable()) {
        setRefused(true)
        return
      }
      commit()
    }
    // The keyboard continues from the cell, also after a dialog that the change may open.
    event.currentTarget.closest<HTMLElement>('[tabindex]')?.focus({ preventScroll: true })
    if (event.key === 'Tab') onMove(event.shiftKey ? -1 : 1)
    else onClose(event.key === 'Enter' ? 'entered' : 'left')
  }

  const leave = () => {
    // The whole window has lost the focus, not only the field, so the editor stays open.
    const isWindowBlur = !typed.current && document.activeElement === input.current
    if (isWindowBlur) return
    if (isLong()) {
      setRefused(true)
      return
    }
    afterPress(() => {
      if (done.current) return
      commit()
      onClose('left')
    })
  }

  const suffix = text ? field.suffix : undefined
  return (
    <span
      className="dt-editor"
      data-refused={refused || undefined}
      // A press beside the input must not blur it.
      onMouseDown={(event) => event.target !== input.current && event.preventDefault()}
    >
      {field.before}
      <input
        ref={input}
        inputMode={field.inputMode}
        value={text}
        aria-label={label}
        aria-invalid={refused || undefined}
        data-limit={maxLength}
        placeholder={field.placeholder}
        className={cx('dt-input', field.align === 'tabular' && 'tabular-nums')}
        // As wide as the text, so that the suffix comes right after it.
        style={suffix ? { width: `${text.length + 0.2}ch` } : undefined}
        onChange={(event) => {
          typed.current = true
          setRefused(false)
          setText(field.sanitise ? field.sanitise(event.target.value, text) : event.target.value)
        }}
        onKeyDown={press}
        onBlur={leave}
        onClick={(event) => event.stopPropagation()}
      />
      {suffix && <span className="flex-none text-muted-foreground">{suffix}</span>}
    </span>
  )
}
