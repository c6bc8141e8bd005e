/*
 * Adapts the general query toolbar to transactions by adding editors for two filters, the amount
 * and the dates. Each editor has a summary, which turns the bounds into a short text, and a form,
 * which reports a complete new value through onChange. The bounds live with the caller and not in
 * this code; the only state here is whether the popover of a day box is open. Either bound can be
 * missing, which leaves that side of the range open.
 */
import { useState } from 'react'
import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import { Button } from '@/components/ui/Button'
import { Calendar } from '@/components/ui/fields/Calendar'
import { fieldStyles } from '@/components/ui/fields/Input'
import { MoneyInput } from '@/components/ui/fields/MoneyInput'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { formatMoney, type Currency, type Minor } from '@/lib/money'
import { TRANSACTION_QUERY, type AmountBounds, type DayBounds, type TransactionFilters } from './model'

interface BudgetToolbarProps extends RowToolbarProps<TransactionFilters> {
  currency: Currency
  /** The period of the page, such as "March 2026". The date filter only applies within it. */
  scopeLabel: string
  /** The date filter opens on the month of this day. */
  month: string
}

export function BudgetToolbar({ currency, scopeLabel, month, ...props }: BudgetToolbarProps) {
  // The props of the caller are spread first, so the noun, the query and the editors set here win
  // over any passed in.
  return (
    <QueryToolbar
      {...props}
      noun="transaction"
      rowQuery={TRANSACTION_QUERY}
      editors={{
        amount: {
          // The editors receive a value of a general type, so the casts must match the filter
          // behind each key: AmountBounds for amount and DayBounds for dates. The compiler can't
          // check this.
          summarise: (value) => summariseAmount(value as AmountBounds, currency),
          render: ({ value, onChange }) => (
            <AmountRange value={value as AmountBounds} currency={currency} onChange={onChange} />
          ),
        },
        dates: {
          summarise: (value) => summariseDates(value as DayBounds),
          render: ({ value, onChange }) => (
            <DateRange value={value as DayBounds} scopeLabel={scopeLabel} month={month} onChange={onChange} />
          ),
        },
      }}
    />
  )
}

/**
 * A bound of 0 is not missing. A plain test for a falsy value would turn a minimum of 0 into no
 * minimum.
 */
const isMissing = (bound: unknown) => bound === undefined || bound === null || bound === ''

function summariseAmount({ min, max }: AmountBounds, currency: Currency): string {
  const money = (amount: Minor | null | undefined) => formatMoney(amount, currency, { compact: true })
  // With only a maximum the text is "under …", with only a minimum "over …", and with neither
  // "Any".
  if (isMissing(min)) return isMissing(max) ? 'Any' : `under ${money(max)}`
  return isMissing(max) ? `over ${money(min)}` : `${money(min)} – ${money(max)}`
}

function summariseDates({ from, to }: DayBounds): string {
  // For example, an empty from with a to of 5 March gives "up to" and that day, and both bounds
  // give a range with a dash.
  if (isMissing(from)) return isMissing(to) ? 'Any' : `up to ${formatDayDate(to)}`
  return isMissing(to) ? `from ${formatDayDate(from)}` : `${formatDayDate(from)} – ${formatDayDate(to)}`
}

const between = <span className="shrink-0 text-label text-muted-foreground">to</span>

interface AmountRangeProps {
  value: AmountBounds
  currency: Currency
  onChange: (value: AmountBounds) => void
}

/**
 * Each field replaces its own bound and copies the other from value, so editing the minimum keeps
 * the maximum.
 */
function AmountRange({ value, currency, onChange }: AmountRangeProps) {
  return (
    <div className="flex items-center gap-2">
      <MoneyInput
        aria-label="Least"
        placeholder="No minimum"
        className="flex-1"
        currency={currency}
        value={value.min}
        onChange={(min) => onChange({ ...value, min })}
      />
      {between}
      <MoneyInput
        aria-label="Most"
        placeholder="No maximum"
        className="flex-1"
        currency={currency}
        value={value.max}
        onChange={(max) => onChange({ ...value, max })}
      />
    </div>
  )
}

interface DateRangeProps {
  value: DayBounds
  scopeLabel: string
  month: string
  onChange: (value: DayBounds) => void
}

/**
 * An empty box opens its calendar near the other bound, if there is one. With from on 3 March and
 * no to, the second calendar opens on March, even if the page shows another month.
 */
function DateRange({ value, scopeLabel, month, onChange }: DateRangeProps) {
  return (
    <>
      <div className="flex items-center gap-2">
        <DayBox
          label="From"
          value={value.from}
          month={value.to ?? month}
          onPick={(from) => onChange({ ...value, from })}
        />
        {between}
        <DayBox
          label="To"
          value={value.to}
          month={value.from ?? month}
          onPick={(to) => onChange({ ...value, to })}
        />
      </div>
      <p className="mt-1.5 text-label text-muted-foreground">
        Narrows within {scopeLabel} — the period above still decides the scope.
      </p>
    </>
  )
}

interface DayBoxProps {
  label: string
  value: string | null | undefined
  /** The calendar opens on the month of this day if no date is chosen. */
  month: string
  /**
   * Null clears the bound.
   */
  onPick: (day: string | null) => void
}

function DayBox({ label, value, month, onPick }: DayBoxProps) {
  // Open state is kept per box, so the two calendars open independently. Picking a day doesn't
  // change it here, as onSelect calls onPick alone.
  const [open, setOpen] = useState(false)
  // The trigger shows the chosen day, or the label in a muted colour if there is none. Its
  // accessible name holds both, because the visible date alone wouldn't say which end of the range
  // it is. The Clear button exists only while there is a day to clear.
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={value ? `${label}, ${formatDayDate(value)}` : label}
        className={cx(
          fieldStyles,
          'h-8 flex-1 truncate rounded-control px-2.5 text-left text-small',
          !value && 'text-muted-foreground',
        )}
      >
        {value ? formatDayDate(value) : label}
      </PopoverTrigger>
      <PopoverContent align="start" className="w-auto p-3">
        <Calendar value={value ?? null} month={month} onSelect={onPick} />
        {value && (
          <Button variant="ghost" size="sm" className="mt-2 h-7 px-2" onClick={() => onPick(null)}>
            Clear
          </Button>
        )}
      </PopoverContent>
    </Popover>
  )
}
