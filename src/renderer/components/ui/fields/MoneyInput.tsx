import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { writeTyped } from '@/lib/input/writeTyped'
import { amountText, groupAmount, parseAmount, sanitiseAmount, type Currency, type Minor } from '@/lib/money'
import { fieldStyles } from './Input'
import { useCancelOnEscape } from './useCancelOnEscape'

interface MoneyInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'onSubmit'> {
  value: Minor | null | undefined
  currency: Currency
  /** Null for an empty field. */
  onChange: (amount: Minor | null) => void
  /** Called after Enter. */
  onSubmit?: ((amount: Minor | null) => void) | undefined
  /** Reports every keystroke, not only when the field is left. */
  live?: boolean | undefined
}

interface Typed {
  text: string
  /** The value from before typing, and those that this text has reported since. Any other `value` replaces the text. */
  knownValues: readonly (Minor | null)[]
  /** The number of digits and points before the caret. */
  caret: number
}

const countDigits = (text: string) => text.replace(/[^\d.]/g, '').length

/** The position in `text` behind its first `count` digits and points. */
function indexAfter(count: number, text: string): number {
  let index = 0
  for (let passed = 0; passed < count && index < text.length; index += 1)
    passed += countDigits(text.charAt(index))
  return index
}

/** An input for an amount of money. It groups the digits while the user types. */
export function MoneyInput({
  value: given,
  currency,
  onChange,
  onSubmit,
  live = false,
  placeholder = '0',
  className,
  ...props
}: MoneyInputProps) {
  const value = given ?? null
  const input = useRef<HTMLInputElement>(null)
  const [typed, setTyped] = useState<Typed | null>(null)
  const current = typed?.knownValues.includes(value) ? typed : null
  const text = current?.text ?? groupAmount(amountText(value))

  useLayoutEffect(() => {
    if (!typed || document.activeElement !== input.current) return
    const index = indexAfter(typed.caret, typed.text)
    input.current?.setSelectionRange(index, index)
  }, [typed])

  /** Whether there is typed text that has not been reported yet. Escape discards it. */
  const isPending = useRef(false)
  const report = () => {
    const amount = parseAmount(text)
    if (isPending.current && amount !== value) writeTyped(() => onChange(amount))
    isPending.current = false
  }
  // If a shortcut opens another page, the field unmounts without a blur event, so the amount is saved here.
  const saveBeforeUnmount = useEffectEvent(report)
  useEffect(() => () => saveBeforeUnmount(), [])
  useCancelOnEscape(input, () => {
    isPending.current = false
    const [first = value] = current?.knownValues ?? []
    if (live && first !== value) onChange(first)
  })

  return (
    <span className={cx('flex min-w-0 items-center gap-1.5 text-small', className)}>
      <input
        {...props}
        ref={input}
        inputMode="decimal"
        autoComplete="off"
        placeholder={placeholder}
        value={text}
        // The width for browsers without `field-sizing`, such as the native window.
        size={(text || placeholder).length}
        onChange={({ target }) => {
          isPending.current = true
          const before = text.replaceAll(',', '')
          const clean = sanitiseAmount(target.value, before)
          const refused = clean === before ? countDigits(target.value) - countDigits(before) : 0
          const amount = parseAmount(clean)
          setTyped({
            text: groupAmount(clean),
            knownValues: [...(current?.knownValues ?? [value]), ...(live ? [amount] : [])],
            caret:
              countDigits(target.value.slice(0, target.selectionStart ?? undefined)) - Math.max(0, refused),
          })
          if (live && amount !== value) onChange(amount)
        }}
        onBlur={() =>
          afterPress(() => {
            setTyped(null)
            report()
          })
        }
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || isComposing(event)) return
          event.preventDefault()
          event.currentTarget.blur()
          onSubmit?.(parseAmount(text))
        }}
        className={cx(fieldStyles, 'h-8 flex-1 rounded-control px-2.5 text-small tabular-nums')}
      />
      <span className={cx('shrink-0 text-muted-foreground', currency.position === 'before' && 'order-first')}>
        {currency.symbol}
      </span>
    </span>
  )
}
