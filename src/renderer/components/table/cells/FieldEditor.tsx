import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react'
import { isTooLong, LIMITS } from '../../../../shared/limits.ts'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { writeTyped } from '@/lib/input/writeTyped'
import { changesRow } from './fieldPatch'
import { showCell } from './showCell'
import type { CellExit, FieldSpec } from '@/components/table/types'

interface FieldEditorProps<Row extends object, Patch extends object> {
  field: FieldSpec<Row, Patch>
  row: Row
  /** Names the input for assistive technology. */
  label: string
  /** Escape takes no text back that was typed into the empty field: the name of a row that stays without it. */
  keepsTyped?: boolean | undefined
  onCommit: (patch: Patch) => void
  onClose: (exit: CellExit) => void
  /** Tab and Shift+Tab: 1 and -1. */
  onMove: (delta: 1 | -1) => void
}

/** An input of one line drops line breaks, which would join words; it shows and takes this sign for them. */
const BREAK = ' ↵ '
const asLine = (text: string) => text.replace(/\r?\n/g, BREAK)
const asLines = (line: string) => line.replace(/ ?↵ ?/g, '\n')

/**
 * Typed text, over the whole of the cell or other positioned box that it stands in. One edit commits once: by Enter,
 * by Tab or by leaving the field; Escape takes it back.
 */
export function FieldEditor<Row extends object, Patch extends object>({
  field,
  row,
  label,
  keepsTyped = false,
  onCommit,
  onClose,
  onMove,
}: FieldEditorProps<Row, Patch>) {
  const [text, setText] = useState(() => asLine(field.read(row)))
  const [refused, setRefused] = useState(false)
  const input = useRef<HTMLInputElement>(null)
  const typed = useRef(false)
  const done = useRef(false)

  useLayoutEffect(() => {
    const element = input.current
    showCell(element)
    element?.focus({ preventScroll: true })
    // A mere 0 is typed over.
    element?.setSelectionRange(element.value === '0' ? 0 : element.value.length, element.value.length)
    // Browsers leave the caret out of sight behind a long text.
    if (element) element.scrollLeft = element.scrollWidth
  }, [])

  const { limit = 'line' } = field
  const most = limit ? LIMITS[limit] : undefined
  const isLong = () => typed.current && isTooLong(asLines(text), most)
  /** The field can make nothing of what was typed, such as "later" for a time. */
  const isUnreadable = () =>
    typed.current && text.trim() !== '' && Object.keys(field.write(asLines(text), row)).length === 0

  const commit = () => {
    if (done.current) return
    done.current = true
    // What was only looked at stays, also where the field cannot say it exactly: a third, or a word among numbers.
    if (!typed.current) return
    const patch = field.write(asLines(text), row)
    if (changesRow(field, patch, row)) writeTyped(() => onCommit(patch))
  }

  // A page that is left by a key takes the field with it before it can lose the focus.
  const rescue = useEffectEvent(() => {
    if (typed.current) commit()
  })
  useEffect(() => () => rescue(), [])

  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    if (isComposing(event) || !['Escape', 'Enter', 'Tab'].includes(event.key)) return
    if (event.key === 'Escape') {
      event.stopPropagation()
      if (keepsTyped && !field.read(row) && !isLong()) commit()
      done.current = true
    } else {
      event.preventDefault()
      const isWords = limit === 'line' && !field.inputMode
      if (event.key === 'Enter' && event.shiftKey && isWords) return
      if (isLong() || isUnreadable()) {
        setRefused(true)
        return
      }
      commit()
    }
    // The keyboard goes on at the cell, also after a question that the change may raise.
    event.currentTarget.closest<HTMLElement>('[tabindex]')?.focus({ preventScroll: true })
    if (event.key === 'Tab') onMove(event.shiftKey ? -1 : 1)
    else onClose(event.key === 'Enter' ? 'entered' : 'left')
  }

  const leave = () => {
    // Another window has the keyboard for a while.
    const waits = !typed.current && document.activeElement === input.current
    if (waits) return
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
      // A press beside the text must not take the focus from it.
      onMouseDown={(event) => event.target !== input.current && event.preventDefault()}
    >
      {field.before}
      <input
        ref={input}
        inputMode={field.inputMode}
        value={text}
        aria-label={label}
        aria-invalid={refused || undefined}
        data-limit={most}
        placeholder={field.placeholder}
        className={cx('dt-input', field.align === 'tabular' && 'tabular-nums')}
        // As wide as its text, so that the suffix follows it.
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
