/*
 * Draws controlled rows for page settings: the current value comes in through props, and a change
 * goes out through a callback. Switches and the currency row take a whole `SettingsStore` and
 * build the patch themselves, while the pill, number and vocabulary controls know only a value and
 * `onChange`, leaving the patch to the caller. Only the number field keeps state of its own, for
 * the moment in which it is empty.
 */
import { useState, type ReactNode } from 'react'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { Input } from '@/components/ui/fields/Input'
import { Pill, type VocabularyItem } from '@/components/ui/Pill'
import { ChoiceRow, Row, SwitchRow } from '@/components/ui/settings/settingsForm'
import { cx } from '@/lib/cx'
import { CURRENCIES, type Currency } from '@/lib/money'

/** Controls for the settings sections of all page types. */

export interface SettingsStore<Settings> {
  settings: Settings
  /**
   * Takes just the fields that change, so a control can write its own setting without knowing the
   * others.
   */
  update: (patch: Partial<Settings>) => void
}

export interface SwitchEntry<Key extends string> {
  id: Key
  label: string
  hint?: string
}

interface SwitchRowsProps<Key extends string> extends SettingsStore<{ [Flag in Key]: boolean }> {
  rows: readonly SwitchEntry<Key>[]
}

/**
 * Each switch patches only its own key: turning on the entry with id "a" calls `update({ a: true
 * })`. The cast is needed because TypeScript widens a computed key of a generic type to a plain
 * string index.
 */
export function SwitchRows<Key extends string>({ settings, update, rows }: SwitchRowsProps<Key>): ReactNode {
  return rows.map(({ id, label, hint }) => (
    <SwitchRow
      key={id}
      label={label}
      hint={hint}
      checked={settings[id]}
      onChange={(on) => update({ [id]: on } as { [Flag in Key]: boolean })}
    />
  ))
}

/**
 * The setting holds a whole currency object, but the row works with codes. The picked code is
 * therefore looked up in `CURRENCIES` again, and the current currency stays if none matches.
 */
export function CurrencyRow({ settings: { currency }, update }: SettingsStore<{ currency: Currency }>) {
  return (
    <ChoiceRow
      wide
      label="Currency"
      hint="Changes the symbol only. Nothing you have entered is converted."
      options={CURRENCIES.map(({ code, symbol }) => ({ id: code, label: `${symbol} ${code}` }))}
      value={currency.code}
      onChange={(code) => update({ currency: CURRENCIES.find((each) => each.code === code) ?? currency })}
    />
  )
}

interface PillChoiceProps<Id extends string | number> {
  options: readonly { id: Id; label: string; color?: string | undefined; hint?: string | undefined }[]
  value: Id
  onChange: (id: Id) => void
  'aria-label': string
  className?: string | undefined
}

/**
 * Exactly one choice is meant to be pressed, the one whose id equals `value`; if no option has
 * that id, none is. Clicking the pressed pill calls `onChange` again with the same id and does not
 * deselect it.
 */
export function PillChoice<Id extends string | number>({
  options,
  value,
  onChange,
  className,
  ...props
}: PillChoiceProps<Id>) {
  return (
    <div role="group" {...props} className={cx('flex flex-wrap justify-end gap-2', className)}>
      {options.map(({ id, label, color, hint }) => (
        <button
          key={id}
          type="button"
          title={hint}
          aria-pressed={id === value}
          onClick={() => onChange(id)}
          className={cx(
            'rounded-pill focus-ring transition-opacity',
            id === value
              ? 'ring-2 ring-foreground/60 ring-offset-2 ring-offset-card'
              : 'opacity-75 hover:opacity-100',
          )}
        >
          <Pill color={color} className="block">
            {label}
          </Pill>
        </button>
      ))}
    </div>
  )
}

/**
 * The accessible name is left out because `PillRow` uses its visible label for it.
 */
interface PillRowProps<Id extends string | number> extends Omit<
  PillChoiceProps<Id>,
  'aria-label' | 'className'
> {
  label: string
  hint?: string
}

/** A settings row in which the user picks one of a few options. */
export function PillRow<Id extends string | number>({ label, hint, ...choice }: PillRowProps<Id>) {
  return (
    <Row label={label} hint={hint}>
      <PillChoice aria-label={label} {...choice} />
    </Row>
  )
}

interface NumberFieldProps {
  value: number
  max: number
  onChange: (value: number) => void
  'aria-label': string
}

/** A field for a whole number from 1 to `max`. While it is empty, the last number stays in force. */
export function NumberField({ value, max, onChange, ...props }: NumberFieldProps) {
  // A number can't stand for an empty field, so this flag does. It blanks the text while `value`
  // keeps the last number, and leaving the field clears the flag, which shows that number again.
  const [empty, setEmpty] = useState(false)
  return (
    <Input
      {...props}
      inputMode="numeric"
      value={empty ? '' : String(value)}
      onChange={(event) => {
        // Drops everything but digits, so "-5" becomes "5" and "1.5" becomes "15".
        const digits = event.target.value.replace(/\D/g, '')
        setEmpty(!digits)
        // Clamps on each keystroke: with a `max` of 30, "0" gives 1 and "45" gives 30. Without the
        // check, `Number('')` would be 0 and emptying the field would store 1.
        if (digits) onChange(Math.min(Math.max(Number(digits), 1), max))
      }}
      onBlur={() => setEmpty(false)}
      className="h-8 w-16 rounded-control text-center text-small tabular-nums"
    />
  )
}

interface VocabularyChoiceProps {
  label: string
  hint?: string
  /** The page's tags, categories or genres. */
  options: readonly VocabularyItem[]
  value: readonly string[]
  onChange: (ids: string[]) => void
  placeholder: string
  /** Shown if there are no options. */
  empty: string
}

/** The tags, categories or genres that new rows get. */
export function VocabularyChoice({ label, hint, options, value, onChange, ...props }: VocabularyChoiceProps) {
  // The clear handler is passed only while something is chosen, and clearing reports an empty list
  // through the same `onChange` as a pick.
  return (
    <Row label={label} hint={hint}>
      <div className="flex w-64 max-w-full justify-end">
        <ChoiceField
          {...props}
          multi
          overflow
          aria-label={label}
          options={options}
          value={value}
          onChange={onChange}
          onClear={value.length > 0 ? () => onChange([]) : undefined}
        />
      </div>
    </Row>
  )
}
